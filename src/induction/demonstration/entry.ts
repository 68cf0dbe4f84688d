import { byId, input, typed } from '../../ui/by-id.ts';
import { markInvalid } from '../../ui/field-error.ts';
import { leaveFor } from '../../ui/leave.ts';
import { whenSubmitted } from '../../ui/submit.ts';

/** Imitates a sign-in by one-time code. Nothing is sent, checked or kept. */

function goTo(step: string) {
  for (const other of document.querySelectorAll<HTMLElement>('[data-step]')) other.hidden = other.id !== step;
  byId(step).querySelector('input')?.focus();
}

function finish() {
  goTo('doneStep');
  void leaveFor('/site-induction', 1500);
}

whenSubmitted(byId('contactStep'), () => {
  if (!typed('contact')) return markInvalid(input('contact'), 'Enter mobile or email.');
  goTo(typed('contact').toLowerCase().includes('exist') ? 'codeStep' : 'registerStep');
});

whenSubmitted(byId('codeStep'), () =>
  typed('code').length === 6 ? finish() : markInvalid(input('code'), 'Enter 6-digit code.'),
);

whenSubmitted(byId('registerStep'), () => {
  const empty = ['fullName', 'mobile', 'email'].find((id) => !typed(id));
  return empty ? markInvalid(input(empty), 'Fill all fields.') : finish();
});
