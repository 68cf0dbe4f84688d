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
import { type CompletionRow, isChecklist } from './records.ts';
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

const loadTemplates = forCompany(async () => {
  const isNewest = startLoading();
  const [latest] = (await listTemplates(scope())).templates ?? [];
  if (!isNewest()) return;
  if (!latest) return showProgress('message', 'No templates found (create one).');
  input('title').value = latest.title || 'Site Induction';
  input('video_url').value = latest.video_url ?? '';
  input('content_html').value = latest.content_html ?? '';
  input('checklist').value = JSON.stringify(latest.checklist ?? [], null, 2);
  say('Loaded latest template.');
});

function refuseChecklist(reason: string) {
  say('Checklist JSON is invalid.', false);
  markInvalid(input('checklist'), reason);
}

const save = forCompany(async () => {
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
  () => JSON.stringify(scope()),
);
const refreshCompletions: () => Promise<void> = forCompany(() => loadCompletions(true));

wireActions(document.body, {
  load: { run: loadTemplates, busy: 'Loading…' },
  save: { run: save, busy: 'Saving…' },
  refresh: { run: refreshCompletions, busy: 'Loading…' },
});

// A template that arrives late must not replace what has been typed meanwhile.
byId('editor').addEventListener('input', startLoading);

const asked = new URLSearchParams(location.search);
for (const name of ['company_id', 'site_id']) input(name).value = asked.get(name) ?? '';
render(emptyList('Enter a Company ID to see who has been inducted.'), byId('completions'));
if (scope().company_id) void Promise.all([loadTemplates(), refreshCompletions()]);
