import { whileBusy } from '../../ui/busy.ts';
import { byId, input } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { messageBoxes } from '../../ui/message-boxes.ts';
import { emptyWhenSent } from '../../ui/sending.ts';
import { whenSubmitted } from '../../ui/submit.ts';
import { keepToday } from '../../ui/today.ts';
import { withDoubt } from '../../ui/unanswered.ts';
import { sendTestResult } from '../requests.ts';

const form = byId<HTMLFormElement>('hseForm');
const messages = messageBoxes({ submitted: byId('submitted') });
const day = input('date_completed');
const offerToday = keepToday(day);

async function submit() {
  const empty = emptyWhenSent(form);
  messages.hide();
  try {
    await sendTestResult({
      operative_name: input('operative_name').value,
      score: input('score').valueAsNumber,
      date_completed: day.value,
    });
  } catch (error) {
    return tell(withDoubt('Failed to submit test. Please try again.', error));
  }
  empty();
  // Else the emptied fields would be marked as missing.
  if (!input('operative_name').value && !input('score').value) form.reset();
  offerToday();
  messages.show('submitted', 'HSE test submitted successfully!', 3000);
}

whenSubmitted(form, () => whileBusy(byId('send'), 'Sending…', submit));
