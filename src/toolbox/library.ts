import { render } from 'lit-html';
import { readStored } from '../runtime/stored.ts';
import { byId, input, write } from '../ui/by-id.ts';
import { closeWhenPressedBeside, openDialog } from '../ui/dialogs.ts';
import { failedLoad, loadingList } from '../ui/list-card.ts';
import { brandingView, templateDetail, templateGroups } from './library-view.ts';
import { filterTemplates, groupByCategory, type TemplateGroups, type ToolboxTemplate, tradesOf } from './records.ts';
import { countUse, requestBranding, requestCatalogue } from './requests.ts';

/** The library of ready-written toolbox talks. */

const companyId = readStored('company_id') || 'demo-company';
const area = byId('templates');
const filters = byId('filters');

let companyBranding: Awaited<ReturnType<typeof requestBranding>>;

const renderTemplates = (groups: TemplateGroups) => render(templateGroups(groups, showTemplate), area);

async function loadTemplates() {
  render(loadingList('Loading professional templates...'), area);
  const catalogue = await requestCatalogue().catch(() => undefined);
  if (!catalogue) return render(failedLoad('⚠️ Error loading templates. Please try again.', loadTemplates), area);

  const { templates, count, categories, groups } = catalogue;
  const trades = tradesOf(templates);
  write('totalTemplates', count);
  write('totalCategories', categories.length);
  write('totalTrades', trades.length);
  byId('categoryFilter').append(...categories.map((name) => new Option(name, name)));
  byId('tradeFilter').append(...trades.map((name) => new Option(name, name)));

  const filter = () => {
    const wanted = {
      search: input('search').value,
      category: input('categoryFilter').value,
      trade: input('tradeFilter').value,
    };
    renderTemplates(groupByCategory(filterTemplates(templates, wanted)));
  };
  filters.addEventListener('input', filter);
  if (input('search').value) filter();
  else renderTemplates(groups);
  companyBranding = await requestBranding(companyId);
}

function showTemplate(template: ToolboxTemplate) {
  void openDialog((dialog, finish) => {
    const close = () => finish(null);
    dialog.classList.add('large');
    dialog.setAttribute('aria-label', template.title ?? 'Template');
    closeWhenPressedBeside(dialog, close);
    render(templateDetail(template, brandingView(companyBranding, companyId), close), dialog);
  });
  countUse(template.id, companyId);
}

void loadTemplates();
