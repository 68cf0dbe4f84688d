/*
 * Wires two signature pads, one for each signer, to the job in view. Saving passes the drawn
 * picture to addPicture, whose callback puts the new reference into the pack; whenChanged draws
 * the saved picture. Strokes not yet saved count as a draft under 'Signatures'.
 */
import { nothing, render } from 'lit-html';
import { whileBusy } from '../../ui/busy.ts';
import { byId } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { forgetPicture } from '../../ui/picture-store.ts';
import { setupSignatureCanvas } from '../../ui/signature-pad.ts';
import { showJob, watchDraft, whenChanged } from './job.ts';
import { addPicture, keptPicture } from './pictures.ts';

function initCanvas(id: string, signer: 'supervisor' | 'operative') {
  const pad = setupSignatureCanvas(byId<HTMLCanvasElement>(id), {
    lineWidth: 3,
    picture: { width: 800, height: 320 },
    onChange: showJob,
  });

  async function saveSig() {
    if (pad.isEmpty()) return void tell('Sign on the pad first.');
    let replaced = '';
    const isStored = await addPicture(pad.toDataURL(), ({ pack }, reference) => {
      replaced = pack.sigs[signer];
      pack.sigs[signer] = reference;
    });
    // After a failed store the strokes stay on the pad and the earlier picture is kept, so the
    // signer can press Save again. The earlier one is forgotten only once its replacement is in
    // the pack.
    if (!isStored) return;
    void forgetPicture(replaced);
    pad.clear();
    void tell('Signature saved.');
  }

  const button = byId<HTMLButtonElement>(`${id}Save`);
  button.addEventListener('click', () => whileBusy(button, 'Save', saveSig));
  byId(`${id}Clear`).addEventListener('click', pad.clear);
  watchDraft('Signatures', () => !pad.isEmpty());
  whenChanged(({ pack: { sigs } }) =>
    render(sigs[signer] ? keptPicture(sigs[signer], `Saved ${signer} signature`) : nothing, byId(`${id}Saved`)),
  );
}

initCanvas('sigSup', 'supervisor');
initCanvas('sigOp', 'operative');
