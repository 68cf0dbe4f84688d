import { html } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { badge } from '../../ui/badge.ts';
import { emptyList } from '../../ui/list-card.ts';
import { grantedCount, type MatrixRole, type ModuleKey, MODULES } from './records.ts';

export function rolesView(roles: readonly MatrixRole[], active: MatrixRole | undefined, open: (id: string) => unknown) {
  if (roles.length === 0) return emptyList('No role matches this search.');
  return roles.map(
    (role) =>
      html`<button type="button" aria-pressed=${role === active} @click=${() => open(role.id)}>
        <span>
          <b>${role.name}${role.requiresPassword ? ' 🔐' : ''}</b>
          <span class="bv-meta">${role.about}</span>
        </span>
        ${badge(`${grantedCount(role)}/${MODULES.length} enabled`, grantedCount(role) > 0 ? 'good' : '')}
        <code>${role.id}</code>
      </button>`,
  );
}

const sections = [...new Set(MODULES.map(({ section }) => section))];

export function permsView({ perms }: MatrixRole, toggle: (key: ModuleKey) => void) {
  // A check box answers to the space bar by itself.
  const onEnter = (event: KeyboardEvent) => event.key === 'Enter' && (event.target as HTMLElement).click();
  return sections.map(
    (heading) =>
      html`<h3>${heading}</h3>
        ${MODULES.filter(({ section }) => section === heading).map(
          ({ key, name, desc }) =>
            html`<label class="bv-choice">
              <span><b>${name}</b><span class="bv-meta">${desc}</span></span>
              <input
                type="checkbox"
                role="switch"
                .checked=${live(perms[key])}
                @change=${() => toggle(key)}
                @keydown=${onEnter}
              />
            </label>`,
        )}`,
  );
}
