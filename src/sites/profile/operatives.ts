import { html, nothing, render } from 'lit-html';
import { withQuery } from '../../runtime/request.ts';
import { asText } from '../../runtime/text.ts';
import { fmtIso } from '../../ui/dates.ts';
import { askYesNo } from '../../ui/dialogs.ts';
import { markInvalid } from '../../ui/field-error.ts';
import { type ListState, recordList } from '../../ui/record-list.ts';
import { changeFrom, emptyWhenSent } from '../../ui/sending.ts';
import { countOnSite, type LocationReport, peopleOnSite, siteRoles } from '../records.ts';
import { getUrlState } from './address.ts';
import { emptyList, listCard } from '../../ui/list-card.ts';
import { viewAll } from './destinations.ts';
import { type Panel } from './panels.ts';
import { askBackend } from './requests.ts';
import { site } from './open-site.ts';

/** Who is assigned to the site, and whose phone was last seen on it. */

interface SiteMember {
  id: number | string;
  user_email?: string;
  role?: string;
}

interface CompanyUser {
  email?: string;
  name?: string;
  role?: string;
}

interface LiveLocationRow extends LocationReport {
  accuracy_m?: number | string | null;
}

interface PeopleOnSite {
  people: LiveLocationRow[];
  count?: number;
  lookback: number;
  /** As many reports came as were asked for, so there may be more. */
  mayMissSomebody: boolean;
}

const usualLookback = 240;
const mostReports = 1500;

const membersPath = () => `/api/sites/${site.sitePk}/members`;
const button = ({ currentTarget }: Event) => currentTarget as HTMLButtonElement;

export function mount(container: HTMLElement): Panel {
  let members: ListState<SiteMember[]> | undefined;
  let onSite: ListState<PeopleOnSite> | undefined;
  let directory: CompanyUser[] = [];

  const draw = () =>
    render(
      html`<form class="bv-card" data-by-button novalidate @submit=${addMemberToSite}>
          <div class="bv-cardBody addition">
            <label>
              User email
              <input class="bv-input" id="m_email" type="email" list="m_email_list" autocomplete="off" />
            </label>
            <datalist id="m_email_list">
              ${directory.map(
                ({ email, name, role }) =>
                  html`<option
                    value=${asText(email).toLowerCase()}
                    label=${[name, role].filter(Boolean).join(' · ')}
                  ></option>`,
              )}
            </datalist>
            <label>
              Role
              <select class="bv-select" id="m_role">
                ${Object.entries(siteRoles).map(([role, label]) => html`<option value=${role}>${label}</option>`)}
              </select>
            </label>
            <button class="bv-btn primary">Add operative</button>
          </div>
        </form>
        ${listCard({
          id: 'moduleOperatives',
          title: 'Assigned operatives',
          metaId: 'membersMeta',
          listId: 'membersList',
          state: members,
          count: (list) => `${list.length} operative(s)`,
          rows: memberRows,
          refresh: () => loadMembers(true),
          buttons: viewAll('viewAllOperatives'),
        })}
        ${listCard({
          id: 'moduleSignin',
          title: 'On site now',
          metaId: 'signinMeta',
          listId: 'signinList',
          state: onSite,
          count: ({ count = '—', lookback }) => `${count} on site now (lookback ${lookback}m)`,
          rows: peopleRows,
          invitation: 'Press Refresh to see who is on site.',
          refresh: () => lookAgain(),
          buttons: viewAll('viewAllSignin'),
          controls: html`<form class="addition" novalidate @submit=${lookAgain}>
            <label>
              Lookback minutes
              <input
                class="bv-input"
                id="signin_minutes"
                type="number"
                min="5"
                max="1440"
                step="5"
                value=${usualLookback}
              />
            </label>
            <button class="bv-btn">Refresh</button>
          </form>`,
        })}`,
      container,
    );

  const loadMembers = recordList<SiteMember[]>(
    async () => (await askBackend<{ members?: SiteMember[] }>(membersPath())).members ?? [],
    (state) => {
      members = state;
      draw();
    },
  );
  /** As it was when somebody last asked, whatever is being typed there now. */
  let lookback = usualLookback;
  const loadSigninLive = recordList(
    () => fetchPeopleOnSite(lookback),
    (state) => {
      onSite = state;
      draw();
    },
  );
  const lookAgain = (event?: Event) => {
    event?.preventDefault();
    lookback = chosenLookback();
    return loadSigninLive(true);
  };

  const addMemberToSite = async (event: SubmitEvent) => {
    event.preventDefault();
    const form = event.target as HTMLFormElement;
    const input = form.querySelector<HTMLInputElement>('#m_email')!;
    const user_email = input.value.trim().toLowerCase();
    if (!user_email) return markInvalid(input, 'Enter an email first.');
    const role = form.querySelector('select')!.value;
    await changeFrom(form.querySelector('button')!, 'Adding…', 'Add failed: ', async () => {
      const empty = emptyWhenSent(form);
      await askBackend(membersPath(), { method: 'POST', body: { user_email, role } });
      empty();
      await loadMembers(true);
    });
  };
  const removeMemberFromSite = async ({ id, user_email }: SiteMember, pressed: HTMLButtonElement) => {
    if (
      !(await askYesNo('Remove this operative from the site?', {
        about: user_email,
        verb: 'Remove',
        isDestructive: true,
      }))
    )
      return;
    await changeFrom(pressed, 'Removing…', 'Remove failed: ', async () => {
      await askBackend(`${membersPath()}/${encodeURIComponent(id)}`, { method: 'DELETE' });
      await loadMembers(true);
    });
  };

  const memberRows = (list: SiteMember[]) =>
    list.length === 0
      ? emptyList('No operatives assigned yet.')
      : html`<ul class="bv-list">
          ${list.map(
            (member) =>
              html`<li>
                <div>
                  <b>${breakable(member.user_email)}</b>
                  <div class="bv-meta">Role: ${member.role}</div>
                </div>
                <button
                  class="bv-btn destructive"
                  aria-label="Remove ${member.user_email}"
                  @click=${(event: Event) => removeMemberFromSite(member, button(event))}
                >
                  Remove
                </button>
              </li>`,
          )}
        </ul>`;

  draw();
  void loadCompanyUsersDirectory().then((users) => {
    directory = users;
    draw();
  });
  return {
    // The pings of a whole company are only fetched when somebody wants to see them.
    async load(force = false) {
      const isWanted = onSite || getUrlState().scroll === 'moduleSignin';
      await Promise.all([loadMembers(force), force ? lookAgain() : isWanted && loadSigninLive()]);
    },
  };
}

/** On a phone a long e-mail address takes two lines; it breaks where it is read apart. */
const breakable = (email = '') => email && email.split(/(?=[@.])/).map((part) => html`<wbr />${part}`);

/** Suggestions while an address is typed; without them it can still be typed in full. */
async function loadCompanyUsersDirectory(): Promise<CompanyUser[]> {
  try {
    const { users = [] } = await askBackend<{ users?: CompanyUser[] }>('/api/directory/company-users');
    const nameOf = ({ name, email }: CompanyUser) => asText(name) || asText(email);
    return users.filter(({ email }) => asText(email)).sort((one, other) => nameOf(one).localeCompare(nameOf(other)));
  } catch {
    return [];
  }
}

function chosenLookback() {
  const typed = Number.parseInt((document.getElementById('signin_minutes') as HTMLInputElement).value, 10);
  return Math.min(1440, Math.max(5, typed || usualLookback));
}

async function fetchPeopleOnSite(lookback: number): Promise<PeopleOnSite> {
  if (!site.companyId) throw new Error('Missing company context');
  const query = { company_id: site.companyId, minutes: lookback, limit: mostReports };
  const { rows = [] } = await askBackend<{ rows?: LiveLocationRow[] }>(withQuery('/api/geo/live', query));
  const count = countOnSite(rows, site.sitePk);
  return { people: peopleOnSite(rows, site.sitePk), count, lookback, mayMissSomebody: rows.length >= mostReports };
}

const peopleRows = ({ people, mayMissSomebody }: PeopleOnSite) =>
  html`${
    mayMissSomebody
      ? html`<div class="bv-cardBody">
          <p class="bv-note bad" role="alert">
            This list may be incomplete: there are more reports than can be read at once. Choose fewer lookback minutes.
          </p>
        </div>`
      : nothing
  }
  ${
    people.length === 0
      ? emptyList('No recent on-site check-ins/pings.')
      : html`<ul class="bv-list">
          ${people.map(
            ({ user_email, created_at, accuracy_m }) =>
              html`<li>
                <div>
                  <b>${breakable(user_email) || 'unknown'}</b>
                  <div class="bv-meta">Last seen: ${fmtIso(created_at)} · Accuracy: ${metres(accuracy_m)}</div>
                </div>
              </li>`,
          )}
        </ul>`
  }`;

function metres(accuracy: LiveLocationRow['accuracy_m']) {
  const distance = Number.parseFloat(asText(accuracy));
  return Number.isFinite(distance) ? `${Math.round(distance)}m` : '—';
}
