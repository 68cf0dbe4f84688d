import { html, render } from 'lit-html';
import { byId, input, write } from '../../ui/by-id.ts';
import { fmtIso } from '../../ui/dates.ts';
import { askYesNo } from '../../ui/dialogs.ts';
import { defaultPack, type HighwaysJob } from '../records.ts';
import { getTemplate } from '../store.ts';
import { defaultChecks, kitFor, merge } from '../suggestions.ts';
import { follow, updateJob, whenChanged } from './job.ts';

/** The job's lists: checks, kit and team. Each has a form `{id}Form` with a field `{id}`, and its items in `{id}List`. */

interface JobList<Item> {
  of: (job: HighwaysJob) => Item[];
  made: (text: string) => Item;
  name: (item: Item) => string;
  smallPrint?: (item: Item) => string;
}

function wireList<Item>(id: string, { of, made, name, smallPrint }: JobList<Item>) {
  const field = input(id);
  byId(`${id}Form`).addEventListener('submit', (event) => {
    event.preventDefault();
    const text = field.value.trim();
    if (text && updateJob((job) => of(job).push(made(text)))) field.value = '';
  });
  // The next item moves under the finger, and a double press would take that one too.
  const remove = (position: number) => (event: MouseEvent) =>
    event.detail < 2 && updateJob((job) => of(job).splice(position, 1));
  const row = (item: Item, position: number) =>
    html`<li>
      <div>${smallPrint ? html`<b>${name(item)}</b><span class="bv-meta">${smallPrint(item)}</span>` : name(item)}</div>
      <button type="button" class="bv-btn small ghost" aria-label="Remove ${name(item)}" @click=${remove(position)}>
        Remove
      </button>
    </li>`;
  whenChanged((job) => render(of(job).map(row), byId(`${id}List`)));
}

const texts = { made: String, name: String };
for (const when of ['pre', 'post'] as const) wireList(when, { ...texts, of: ({ pack }) => pack.qa[when] });
for (const sort of ['plant', 'tools', 'materials'] as const)
  wireList(sort, { ...texts, of: ({ pack }) => pack.kit[sort] });
wireList('team', {
  of: ({ team }) => team,
  made: (name) => ({ name, role: input('teamRole').value, ts: new Date().toISOString() }),
  name: ({ name }) => name,
  smallPrint: ({ role, ts }) => `${role} | added ${fmtIso(ts)}`,
});

follow('QA Checks', 'qaNotes', ({ pack }) => pack.qa.notes);
whenChanged(({ templateId }) => {
  const { qa_pre, qa_post } = getTemplate(templateId);
  write('qaNeeds', `Add quick pre and post checks. Template requires at least ${qa_pre} pre and ${qa_post} post.`);
});

export const saveQA = () => updateJob(({ pack }) => (pack.qa.notes = input('qaNotes').value), 'Saved.');
export const seedQA = () => updateJob(({ pack }) => merge(pack.qa, defaultChecks));

export const autoSuggestKit = () =>
  updateJob(({ pack, workType }) => merge(pack.kit, kitFor(workType)), 'Kit suggested (rules-based).');

export async function clearKit() {
  if (await askYesNo('Clear all kit items?', { verb: 'Clear all', isDestructive: true })) {
    updateJob(({ pack }) => (pack.kit = defaultPack().kit));
  }
}
