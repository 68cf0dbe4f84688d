import { render } from 'lit-html';
import { newestWins, reasonOf } from '../runtime/request.ts';
import { asText, firstText, safeArray } from '../runtime/text.ts';
import { wireActions } from '../ui/actions.ts';
import { byId, input, typed } from '../ui/by-id.ts';
import { markInvalid } from '../ui/field-error.ts';
import { emptyList, listContents } from '../ui/list-card.ts';
import { setPanelToast, showProgress } from '../ui/message-line.ts';
import { recordList } from '../ui/record-list.ts';
import { recordTable } from '../ui/table.ts';
import { type CompletionRow, type InductionTemplate, isChecklist } from './records.ts';
import { listCompletions, listTemplates, saveTemplate } from './requests.ts';

const say = (text: string, ok = true) => setPanelToast('message', text, ok);
const scope = () => ({
  company_id: typed('company_id'),
  site_id: typed('site_id') || undefined,
});

const forCompany = (work: () => Promise<unknown>) => async () => {
  if (!scope().company_id) {
    say('Set Company ID first.', false);
    return markInvalid(input('company_id'));
  }
  await work().catch((error) => say(reasonOf(error), false));
};

const startLoading = newestWins();

const templateFields = ['title', 'video_url', 'content_html', 'checklist'] as const;
/** The fields that somebody has decided on. A template that arrives fills the others. */
const entered = new Set<string>(templateFields.filter((id) => input(id).value !== input(id).defaultValue));
/** The company and site whose newest template the editor has seen. */
let readScope = '';
const scopeName = () => JSON.stringify(scope());

async function readTemplate() {
  const [isNewest, wanted] = [startLoading(), scopeName()];
  showProgress('message', 'Loading…');
  const [latest] = safeArray<Partial<InductionTemplate>>((await listTemplates(scope())).templates);
  if (!isNewest()) return;
  readScope = wanted;
  if (!latest) return showProgress('message', 'No templates found (create one).');
  const stored = {
    title: latest.title || 'Site Induction',
    video_url: latest.video_url ?? '',
    content_html: latest.content_html ?? '',
    checklist: JSON.stringify(latest.checklist ?? [], null, 2),
  };
  for (const id of templateFields) if (!entered.has(id)) input(id).value = stored[id];
  say('Loaded latest template.');
}

/** Pressed to see what is stored, it replaces the entries. Pressed after a failed load, it must not cost them. */
const loadTemplates = forCompany(() => {
  if (readScope) entered.clear();
  return readTemplate();
});

/** The newest template is the one in force: a save must not put blanks in place of one that was never seen. */
async function readBeforeSaving() {
  // What came from another site's template is a copy made on purpose.
  if (readScope) for (const id of templateFields) if (typed(id) !== input(id).defaultValue.trim()) entered.add(id);
  await readTemplate().catch((error) => {
    throw new Error(`Not saved: the present template could not be loaded. ${reasonOf(error)}`);
  });
}

function refuseChecklist(reason: string) {
  say('Checklist JSON is invalid.', false);
  markInvalid(input('checklist'), reason);
}

const save = forCompany(async () => {
  while (readScope !== scopeName()) await readBeforeSaving();
  say('');
  let checklist: unknown;
  try {
    checklist = JSON.parse(typed('checklist') || '[]');
  } catch {
    return refuseChecklist('Look for a missing quotation mark, or a comma too many.');
  }
  if (!isChecklist(checklist))
    return refuseChecklist('It must be a list in which every item has an "id" and a "text".');
  const { company_id, site_id = null } = scope();
  await saveTemplate({
    company_id,
    site_id,
    title: typed('title') || 'Site Induction',
    video_url: typed('video_url') || null,
    content_html: input('content_html').value || null,
    checklist,
    active: true,
  });
  say('Saved template.');
});

const completionsTable = (rows: CompletionRow[]) =>
  rows.length === 0
    ? emptyList('Nobody has completed an induction here yet.')
    : recordTable({
        label: 'Recent Completions',
        rows,
        columns: [
          { heading: 'Completed', cell: (row) => asText(row.completed_at).slice(0, 19).replace('T', ' ') },
          { heading: 'Operative', cell: (row) => row.operative_name },
          { heading: 'Site', cell: (row) => firstText(row.site_name, row.site_id) },
          { heading: 'Template', cell: (row) => row.template_id ?? '—' },
        ],
      });

const loadCompletions = recordList(
  async () => safeArray<CompletionRow>((await listCompletions(scope())).items),
  (state) => render(listContents(state, completionsTable, refreshCompletions), byId('completions')),
  scopeName,
);
const refreshCompletions: () => Promise<void> = forCompany(() => loadCompletions(true));

wireActions(document.body, {
  load: { run: loadTemplates, busy: 'Loading…' },
  save: { run: save, busy: 'Saving…' },
  refresh: { run: refreshCompletions, busy: 'Loading…' },
});

byId('editor').addEventListener('input', ({ target }) => entered.add((target as HTMLElement).id));

const asked = new URLSearchParams(location.search);
for (const name of ['company_id', 'site_id']) input(name).value = asked.get(name) ?? '';
render(emptyList('Enter a Company ID to see who has been inducted.'), byId('completions'));
if (scope().company_id) void Promise.all([loadTemplates(), refreshCompletions()]);
