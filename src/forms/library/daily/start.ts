import { html, nothing, render } from 'lit-html';
import { isLocalHost } from '../../../runtime/page.ts';
import { reasonOf } from '../../../runtime/request.ts';
import { badge } from '../../../ui/badge.ts';
import { byId, input, write } from '../../../ui/by-id.ts';
import { tell } from '../../../ui/dialogs.ts';
import { emptyList, failedLoad } from '../../../ui/list-card.ts';
import { positionFix } from '../../../ui/position.ts';
import { recordList } from '../../../ui/record-list.ts';
import { whenDayChanges } from '../../../ui/today.ts';
import { bandOf } from '../compliance/records.ts';
import { coordinates, operativeName } from '../here.ts';
import { createSubmission, loadSubmission, myForms } from '../requests.ts';
import { signingDialog } from './dialog.ts';
import { demoSite, type MyFormItem, type Place } from './records.ts';

let place: Place = { latitude: null, longitude: null };
let isOpening = false;

const loadForms = recordList(
  () => myForms(demoSite.id),
  (state) => {
    if (state.is === 'failed') console.error('Error loading forms:', state.reason);
    if (state.is === 'loaded') showForms(state.reply);
    render(state.is === 'failed' ? failedLoad(state.reason, () => loadForms(true)) : nothing, byId('problem'));
    byId('formsGrid').setAttribute('aria-busy', String(state.is === 'loading' && !state.earlier));
    byId('problem').hidden = state.is !== 'failed';
  },
);

function showForms(items: readonly MyFormItem[]) {
  const completed = items.filter((item) => item.completed).length;
  const compliance_score = items.length > 0 ? (completed / items.length) * 100 : 100;
  const { filter, text } = bandOf({ compliance_score });
  write('completedCount', completed);
  write('completedVerdict', filter === 'compliant' ? 'On track' : `of ${items.length}`);
  write('pendingCount', items.length - completed);
  write('pendingVerdict', completed < items.length ? 'Need attention' : 'Nothing left');
  write('complianceScore', Math.round(compliance_score));
  write('scoreVerdict', filter === 'compliant' ? 'Excellent' : text);
  render(items.length > 0 ? items.map(card) : emptyList('No forms are required of you today.'), byId('formsGrid'));
}

const card = (item: MyFormItem) =>
  html`<button
    class="bv-card formCard"
    @click=${({ currentTarget }: Event) => openForm(item, currentTarget as HTMLElement)}
  >
    <span class="bv-row">
      <span class="bv-meta">${item.template.form_number}</span>
      <span class="end" style="text-transform: uppercase"
        >${item.completed ? badge('Completed', 'good') : badge('Not Started')}</span
      >
    </span>
    <b>${item.template.title}</b>
    <span class="bv-meta">📅 ${item.template.frequency} · ${item.mandatory ? '⚠️ Mandatory' : '📋 Optional'}</span>
  </button>`;

const showDialog = signingDialog(
  () => place,
  () => void loadForms(true),
);

async function openForm(item: MyFormItem, pressed: HTMLElement) {
  if (isOpening) return;
  isOpening = true;
  pressed.classList.add('opening');
  try {
    const submission = await (item.submission_id
      ? loadSubmission(item.submission_id)
      : createSubmission(item.template.id, demoSite.id, place));
    // The list is not loaded again after a mere closing, and a second opening must find this submission.
    item.submission_id = submission.id;
    showDialog(item.template, submission);
  } catch (error) {
    void tell(`The form could not be opened: ${reasonOf(error)}`);
  } finally {
    isOpening = false;
    pressed.classList.remove('opening');
  }
}

async function locate() {
  const fix = await positionFix(Infinity).catch(() => undefined);
  write('locationBadge', fix ? coordinates(fix, 4) : 'Location unavailable');
  if (!fix) return;
  place = { latitude: fix.lat, longitude: fix.lng };
  input('location').value = coordinates(fix, 6);
}

if (isLocalHost(location.hostname)) {
  const name = operativeName();
  if (name) write('userName', name);
  input('operativeName').value = name;
  void locate();
  void loadForms();
  // Yesterday's forms are signed for yesterday.
  whenDayChanges(() => loadForms(true));
}
