import { reasonOf } from '../../../runtime/request.ts';
import { whileBusy } from '../../../ui/busy.ts';
import { byId, input, write } from '../../../ui/by-id.ts';
import { tell } from '../../../ui/dialogs.ts';
import { setupSignatureCanvas } from '../../../ui/signature-pad.ts';
import { toast } from '../../../ui/toast.ts';
import { signSubmission, warnIncomplete } from '../requests.ts';
import type { DailyFormSubmission, FormTemplate, Place, SignatureMethod } from './records.ts';

/** The dialog in which one submission is signed. Nothing of one form, least of all its drawing, reaches the next. */
export function signingDialog(place: () => Place, signed: () => void) {
  const dialog = byId<HTMLDialogElement>('formModal');
  const submit = byId<HTMLButtonElement>('submitBtn');
  const canvas = byId<HTMLCanvasElement>('signatureCanvas');
  const pad = setupSignatureCanvas(canvas, { ink: '#000', paper: '#fff' });
  const methods = dialog.querySelectorAll<HTMLElement>('[data-method]');
  let open: DailyFormSubmission | undefined;
  let method: SignatureMethod | undefined;
  let closing: ReturnType<typeof setTimeout> | undefined;

  function selectSignatureMethod(chosen: HTMLElement) {
    method = chosen.dataset.method as SignatureMethod;
    for (const button of methods) button.setAttribute('aria-pressed', String(button === chosen));
    canvas.hidden = method !== 'drawn';
    byId('unverified').hidden = method === 'drawn';
    if (method !== 'drawn') return;
    pad.clear();
    submit.scrollIntoView({ block: 'nearest' });
  }

  function showSigned(isSigned: boolean) {
    submit.hidden = byId('saveDraft').hidden = isSigned;
    byId('signedNote').hidden = !isSigned;
  }

  async function submitForm() {
    const [submission, signature_type] = [open!, method];
    if (!signature_type) return tell('Please select a signature method');
    if (signature_type === 'drawn' && pad.isEmpty()) return tell('Please draw your signature in the box');
    const signature_data = signature_type === 'drawn' ? pad.toDataURL() : null;
    try {
      await whileBusy(submit, ' Signing...', () =>
        signSubmission(submission.id, { signature_type, signature_data, ...place(), verification_method: 'biometric' }),
      );
    } catch (error) {
      return tell(`Error signing form: ${reasonOf(error)}`);
    }
    submission.status = 'completed';
    signed();
    if (open !== submission) return;
    showSigned(true);
    closing = setTimeout(() => dialog.close(), 1500);
  }

  /** What is on its way cannot be called back, and its outcome is told in the dialog. */
  const closeFormModal = () => submit.disabled || dialog.close();

  function closed() {
    clearTimeout(closing);
    if (open && open.status !== 'completed') {
      toast({
        title: '⚠️ Form Incomplete',
        description: 'Please complete all required fields before closing.',
        tone: 'warn',
        ms: 5000,
      });
      void warnIncomplete(open.id);
    }
    open = undefined;
  }

  for (const button of methods) button.addEventListener('click', () => selectSignatureMethod(button));
  submit.addEventListener('click', submitForm);
  byId('saveDraft').addEventListener(
    'click',
    () => submit.disabled || tell('Draft saved! You can continue later.').then(closeFormModal),
  );
  byId('closeModal').addEventListener('click', closeFormModal);
  dialog.addEventListener('cancel', (event) => submit.disabled && event.preventDefault());
  dialog.addEventListener('close', closed);

  return ({ form_number, title }: FormTemplate, submission: DailyFormSubmission) => {
    open = submission;
    write('modalFormNumber', form_number);
    write('modalFormTitle', title);
    input('dateTime').value = new Date().toLocaleString();
    pad.clear();
    showSigned(false);
    dialog.showModal();
  };
}
