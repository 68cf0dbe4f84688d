import { html, render } from 'lit-html';
import { asText } from '../../runtime/text.ts';
import { askYesNo } from '../../ui/dialogs.ts';
import { markInvalid } from '../../ui/field-error.ts';
import { emptyList, listCard } from '../../ui/list-card.ts';
import { type ListState, recordList } from '../../ui/record-list.ts';
import { changeFrom } from '../../ui/sending.ts';
import { viewAll } from './destinations.ts';
import type { Panel } from './panel.ts';
import { askBackend } from './requests.ts';
import { site } from './open-site.ts';

/** The subcontractor firms that work on the site. */

interface SiteSubcontractorLink {
  link?: { id?: number | string };
  subcontractor?: { name?: string };
}

interface Subcontractor {
  id: number;
  name: string;
}

const linksPath = () => `/api/sites/${site.sitePk}/subcontractors`;

export function mount(container: HTMLElement): Panel {
  let links: ListState<SiteSubcontractorLink[]> | undefined;
  let directory: Subcontractor[] = [];

  const draw = () =>
    render(
      html`<form class="bv-card" @submit=${addSubcontractorToSite}>
          <div class="bv-cardBody addition">
            <label>
              Subcontractor
              <select class="bv-select" id="sub_select">
                <option value="">(Select subcontractor)</option>
                ${directory.map(({ id, name }) => html`<option value=${id}>${name}</option>`)}
              </select>
            </label>
            <button class="bv-btn primary">Add subcontractor</button>
          </div>
        </form>
        ${listCard({
          id: 'moduleSubcontractors',
          title: 'Subcontractors linked',
          metaId: 'subsMeta',
          listId: 'subsList',
          state: links,
          count: (list) => `${list.length} subcontractor(s)`,
          rows: linkRows,
          refresh: () => loadSubLinks(true),
          buttons: viewAll('viewAllSubcontractors'),
        })}`,
      container,
    );

  const loadSubLinks = recordList<SiteSubcontractorLink[]>(
    async () => (await askBackend<{ subcontractors?: SiteSubcontractorLink[] }>(linksPath())).subcontractors ?? [],
    (state) => {
      links = state;
      draw();
    },
  );

  const addSubcontractorToSite = async (event: SubmitEvent) => {
    event.preventDefault();
    const form = event.target as HTMLFormElement;
    const chosen = form.querySelector('select')!.value.trim();
    if (!chosen) return markInvalid(form.querySelector('select')!, 'Select a subcontractor first.');
    await changeFrom(form.querySelector('button')!, 'Adding…', 'Add failed: ', async () => {
      await askBackend(linksPath(), { method: 'POST', body: { subcontractor_id: Number(chosen) } });
      await loadSubLinks(true);
    });
  };
  const removeSubcontractorFromSite = async (id: string, about: string, pressed: HTMLButtonElement) => {
    if (
      !id ||
      !(await askYesNo('Remove this subcontractor from the site?', { about, verb: 'Remove', isDestructive: true }))
    )
      return;
    await changeFrom(pressed, 'Removing…', 'Remove failed: ', async () => {
      await askBackend(`${linksPath()}/${encodeURIComponent(id)}`, { method: 'DELETE' });
      await loadSubLinks(true);
    });
  };

  const linkRows = (list: SiteSubcontractorLink[]) =>
    list.length === 0
      ? emptyList('No subcontractors linked yet.')
      : html`<ul class="bv-list">
          ${list.map(
            ({ link, subcontractor }) =>
              html`<li>
                <b>${subcontractor?.name}</b>
                <button
                  class="bv-btn destructive"
                  aria-label="Remove ${subcontractor?.name}"
                  @click=${({ currentTarget }: Event) =>
                    removeSubcontractorFromSite(
                      asText(link?.id),
                      asText(subcontractor?.name),
                      currentTarget as HTMLButtonElement,
                    )}
                >
                  Remove
                </button>
              </li>`,
          )}
        </ul>`;

  draw();
  void loadSubcontractorDirectory().then((firms) => {
    directory = firms;
    draw();
  });
  return { load: loadSubLinks };
}

async function loadSubcontractorDirectory(): Promise<Subcontractor[]> {
  try {
    return (
      (await askBackend<{ subcontractors?: Subcontractor[] }>('/api/directory/subcontractors')).subcontractors ?? []
    );
  } catch {
    return [];
  }
}
