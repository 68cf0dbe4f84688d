import { asRecord } from '../../runtime/text.ts';
import { whileBusy } from '../../ui/busy.ts';
import { byId, input } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { markInvalid } from '../../ui/field-error.ts';
import { wireTabs } from '../../ui/tabs.ts';
import { mayHaveArrived, once, withDoubt } from '../../ui/unanswered.ts';
import { holdPageWhile, isUsed, noteUsed } from '../../ui/unsent.ts';
import { askAi } from '../requests.ts';
import { actions, type HubAction } from './actions.ts';
import { hideOutput } from './output.ts';
import { type PictureMode, pictureModes, takePicture } from './pictures.ts';

/** The AI safety hub: six modes that hand a document to the backend's AI and show what comes back. */

const forms = document.querySelectorAll('[role="tabpanel"]');

const typedIn = (form: Element) =>
  [...form.querySelectorAll<HTMLInputElement>('.bv-input')].map(({ value }) => value).join('\n');

async function run(button: HTMLButtonElement, action: HubAction) {
  const { needs, busy, path, body, leavesTrace, lookUp, failure, show } = action;
  if (needs && !needs[0]()) {
    const [, missing, field] = needs;
    return field ? markInvalid(input(field), missing) : tell(missing);
  }
  await whileBusy(button, busy, async () => {
    try {
      const form = button.closest('[role="tabpanel"]');
      const texts = form ? typedIn(form) : '';
      const sent = await body();
      const reply = await askAi(path, sent, leavesTrace?.() ? once() : undefined);
      if (reply.error) return void tell(`Error: ${reply.error}`);
      if (form) noteUsed(form.id, texts);
      await show(reply, asRecord(sent));
    } catch (error) {
      console.error(error);
      if (mayHaveArrived(error)) lookUp?.();
      void tell(withDoubt(failure, error));
    }
  });
}

/** Typing must not free a button whose request is still running. */
function enable(id: string, isEnabled = true) {
  const button = byId<HTMLButtonElement>(id);
  if (!button.hasAttribute('aria-busy')) button.disabled = !isEnabled;
}

function whenTyped(id: string, react: (hasText: boolean) => unknown) {
  const tellOfText = () => react(input(id).value.trim() !== '');
  input(id).addEventListener('input', tellOfText);
  // The text may have been typed before this script arrived.
  tellOfText();
}

const enabledByPicture: Partial<Record<PictureMode, string>> = {
  toolbox: 'toolboxButton',
  review: 'reviewButton',
  template: 'learnButton',
};

for (const mode of pictureModes) takePicture(mode, () => enabledByPicture[mode] && enable(enabledByPicture[mode]));
whenTyped('reviewText', (hasText) => enable('reviewButton', hasText));
whenTyped('task', (hasText) => enable('briefingButton', hasText));
whenTyped('templateText', (hasText) => hasText && enable('learnButton'));
whenTyped('originalHtml', (hasText) => hasText && ['editButton', 'addendumButton'].forEach((id) => enable(id)));

for (const [id, action] of Object.entries(actions)) byId(id).addEventListener('click', () => run(byId(id), action));
wireTabs(byId('modes'), hideOutput);
holdPageWhile(() => [...forms].some((form) => !isUsed(form.id, typedIn(form))));
