import { html, nothing, render } from 'lit-html';
import { byId, input, typed, write } from '../../ui/by-id.ts';
import { openFile } from '../../ui/files.ts';
import { whenSubmitted } from '../../ui/submit.ts';

interface Step {
  title: string;
  content: string;
  drawing?: { file: File; address: string };
}

const steps: Step[] = [
  {
    title: 'Welcome to the Site',
    content:
      'This induction covers key safety and operational scenarios. Your next of kin and details are already on file.',
  },
  { title: 'Fire Safety', content: 'Know your nearest fire exit. In case of fire, follow the evacuation plan.' },
  { title: 'PPE & Hazards', content: 'Always wear required PPE. Report hazards to your supervisor immediately.' },
];
let current = 0;

const drawingView = ({ file, address }: NonNullable<Step['drawing']>) =>
  file.type.startsWith('image/')
    ? html`<img src=${address} alt="Drawing" />`
    : html`<button class="bv-btn" @click=${() => openFile(() => file)}>Open ${file.name}</button>`;

function goTo(position: number) {
  current = position;
  const step = steps[current];
  byId('wizard').hidden = !step;
  byId('finished').hidden = Boolean(step);
  if (!step) return;
  byId('previous').hidden = current === 0;
  write('next', current === steps.length - 1 ? 'Finish' : 'Next');
  render(
    html`<p class="bv-meta">Step ${current + 1} of ${steps.length}</p>
      <progress class="bv-progress" aria-hidden="true" max=${steps.length} value=${current + 1}></progress>
      <h2>${step.title}</h2>
      <p class="bv-lines">${step.content}</p>
      ${step.drawing ? drawingView(step.drawing) : nothing}`,
    byId('step'),
  );
}

const form = byId<HTMLFormElement>('newStep');

whenSubmitted(form, () => {
  const content = typed('scenario');
  const file = input('drawing').files?.[0];
  if (!content && !file) return;
  const hasFinished = current === steps.length;
  steps.push({
    title: content.split('.')[0] || 'New Scenario',
    content,
    drawing: file && { file, address: URL.createObjectURL(file) },
  });
  form.reset();
  write('added', 'Step added!');
  goTo(hasFinished ? steps.length : current);
});

byId('previous').addEventListener('click', () => goTo(current - 1));
byId('next').addEventListener('click', () => goTo(current + 1));
goTo(0);
