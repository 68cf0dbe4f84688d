import { html, nothing, render } from 'lit-html';
import { badge } from '../../ui/badge.ts';
import { byId, write } from '../../ui/by-id.ts';
import { twoDigits } from '../../ui/dates.ts';
import { tell } from '../../ui/dialogs.ts';
import { whenSubmitted } from '../../ui/submit.ts';
import { askBeforeLeaving } from '../../ui/unsent.ts';
import { candidate, occupationOfCandidate } from './candidate.ts';
import { mark, type Result } from './marking.ts';
import { PASS_MARK, type Question, QUESTIONS_IN_A_TEST, TIME_LIMIT } from './records.ts';

/** One attempt at the test. Its time is read from the clock, so a phone that sleeps does not stop it. */

const form = byId<HTMLFormElement>('testForm');
let questions: Question[] = [];
let occupation = '';
let running: { until: number; timer: ReturnType<typeof setInterval> } | undefined;
let showCard = () => {};

const answers = () => {
  const given = new FormData(form);
  return questions.map((_, position) => (given.has(`q${position}`) ? Number(given.get(`q${position}`)) : undefined));
};

const questionCard = ({ text, options }: Question, position: number) =>
  html`<fieldset class="bv-card check question">
    <legend>${position + 1}. ${text}</legend>
    ${options.map((option, value) => html`<label class="bv-choice"><input type="radio" name="q${position}" value=${value} />${option}</label>`)}
  </fieldset>`;

function showProgress() {
  const percent = Math.round((100 * answers().filter((answer) => answer !== undefined).length) / questions.length);
  byId<HTMLProgressElement>('progressFill').value = percent;
  write('progressLabel', `${percent}%`);
}

function showTime(left: number) {
  const seconds = Math.ceil(left / 1000);
  write('timeLeft', `${Math.floor(seconds / 60)}:${twoDigits(seconds % 60)} left`);
}

/** An attempt that has begun is left alone. */
export async function loadTest() {
  const { name } = candidate.read();
  byId('sitter').hidden = !name;
  write('sitterName', name);
  // The bank is fetched apart, so that the first tab does not wait for it.
  const bank = await import('./attempt.ts').catch(() => undefined);
  byId('noQuestions').hidden = Boolean(bank);
  if (!bank || running) return;
  occupation = occupationOfCandidate();
  questions = bank.drawQuestions(occupation);
  render(questions.map(questionCard), byId('questionsContainer'));
  form.reset();
  [form.hidden, byId('result').hidden] = [false, true];
  showProgress();
  showTime(TIME_LIMIT);
}

function tick() {
  const left = running!.until - Date.now();
  if (left > 0) showTime(left);
  else finish('The time is up. Questions that were still open count as wrong.');
}

function keepPass(score: number) {
  const number = `BV-2025-${String(crypto.getRandomValues(new Uint32Array(1))[0]! % 100_000).padStart(5, '0')}`;
  const stored = candidate.read();
  return candidate.write({
    ...stored,
    pass: { number: stored.pass?.number ?? number, score, occupation, passedAt: new Date().toISOString() },
  });
}

const subjectReview = ({ name, asked, missed }: Result['subjects'][number]) =>
  html`<li>
    <b>${name}</b>
    ${badge(`${asked - missed.length} of ${asked}: ${missed.length > 0 ? 'needs improvement' : 'went well'}`, missed.length > 0 ? 'bad' : 'good')}
    ${missed.map(
      ({ text, options, right, given }) =>
        html`<div class="missed">
          <p>${text}</p>
          <p class="bad">Your answer: ${options[given ?? -1] ?? 'none'}</p>
          <p class="good">Right answer: ${options[right]}</p>
        </div>`,
    )}
  </li>`;

async function tryAgain() {
  await loadTest();
  form.querySelector('input')!.focus();
}

function finish(remark?: string) {
  clearInterval(running?.timer);
  running = undefined;
  const { score, passed, subjects } = mark(questions, answers());
  const isKept = passed && keepPass(score);
  render(
    html`<div class="bv-card bv-cardBody verdict ${passed ? 'good' : 'bad'}">
        <span aria-hidden="true">${passed ? '✓' : '✕'}</span>
        <h3>
          ${passed ? 'Passed' : 'Not passed'}: ${score}/${QUESTIONS_IN_A_TEST} (${(100 * score) / QUESTIONS_IN_A_TEST}%)
        </h3>
        <p>${remark} The pass mark is ${PASS_MARK}.</p>
        ${passed && !isKept ? html`<p class="bv-note bad">This device is full, and could not keep your pass.</p>` : nothing}
        <div class="bv-buttons">
          ${isKept ? html`<button class="bv-btn primary" @click=${showCard}>${candidate.read().name ? 'See my card' : 'Register for my card'}</button>` : nothing}
          <button class="bv-btn" @click=${tryAgain}>Take the test again</button>
        </div>
      </div>
      <ul class="bv-card bv-list review" aria-label="Review by subject">
        ${subjects.sort((one, other) => other.missed.length - one.missed.length).map(subjectReview)}
      </ul>`,
    byId('result'),
  );
  [form.hidden, byId('result').hidden] = [true, false];
  byId('result').focus({ preventScroll: true });
  scrollTo({ top: 0 });
}

async function submit() {
  if (questions.length === 0) return;
  const open = answers().indexOf(undefined);
  if (open < 0) return finish();
  await tell(`Please answer every question. Question ${open + 1} is still open.`);
  form.querySelector<HTMLElement>(`[name="q${open}"]`)?.focus();
}

export function wireTest(onShowCard: () => void) {
  showCard = onShowCard;
  whenSubmitted(form, submit);
  form.addEventListener('change', () => {
    running ??= { until: Date.now() + TIME_LIMIT, timer: setInterval(tick, 1000) };
    showProgress();
  });
  askBeforeLeaving(() => running);
}
