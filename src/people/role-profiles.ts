/*
 * Lists the role profiles with their landing page and permissions, beside a line on the current
 * user. `recordList` calls `fetchProfiles` and hands each state to one callback, which redraws the
 * list. That callback also refreshes the user line, and so does the end of `signedInUser`, since
 * either may come first.
 */
import { html, nothing, render } from 'lit-html';
import { getLastMe, signedInUser } from '../runtime/me.ts';
import { apiFetch, refusalText } from '../runtime/request.ts';
import { isPlatformAdmin, normalizeRole, roleRoutes } from '../runtime/roles.ts';
import { sessionKeys } from '../runtime/session.ts';
import { readStored } from '../runtime/stored.ts';
import { asText, safeArray } from '../runtime/text.ts';
import { byId, write } from '../ui/by-id.ts';
import { failedLoad, loadingList } from '../ui/list-card.ts';
import { recordList } from '../ui/record-list.ts';
import { placeOf } from './forms.ts';

interface RoleProfile {
  role?: string;
  permissions?: unknown;
  default_permissions?: unknown;
}

interface RolesReply {
  ok?: boolean;
  success?: boolean;
  roles?: unknown;
}

/**
 * Shared by all loads. The first bypasses the HTTP cache without storing; after a refresh it stays
 * `reload`, which fetches anew and updates the cache.
 */
let cache: RequestCache = 'no-store';

async function fetchProfiles() {
  const { ok, status, data } = await apiFetch<RolesReply | null>('/api/rbac/roles', { cache }).catch(() => {
    throw new Error('Network error loading role profiles.');
  });
  // Both the status and a flag in the body must agree: a 200 with neither `ok` nor `success`, or
  // with a null body, counts as a failure.
  if (!ok || !(data?.ok || data?.success)) {
    throw new Error(refusalText(data, status, { otherwise: `Failed to load role profiles (HTTP ${status})` }));
  }
  const profiles = safeArray<RoleProfile>(data.roles);
  if (profiles.length === 0) throw new Error('No roles returned.');
  return profiles;
}

/**
 * Roles without a home of their own share the subcontractor's landing: `supervisor` gets
 * `roleRoutes.subcontractor`.
 */
function landingOf(role: string) {
  const hasOwnHome = role === 'operative' || role === 'director' || isPlatformAdmin(role);
  return roleRoutes[hasOwnHome ? (role as keyof typeof roleRoutes) : 'subcontractor'];
}

/**
 * A wildcard goes without the `plain` class: `*` and `users.*` match, `users.read` does not.
 */
const permChip = (key: string) => html`<span class=${/(^|\.)\*$/.test(key) ? nothing : 'plain'}>${key}</span>`;

function profileCard({ role, permissions, default_permissions }: RoleProfile) {
  // The first of the two that is an array wins, even when empty: `permissions: []` shows `(none)`
  // although defaults exist.
  const keys = safeArray([permissions, default_permissions].find(Array.isArray)).map(asText).filter(Boolean);
  return html`<section class="bv-card bv-cardBody profile">
    <div>
      <h2>${role}</h2>
      <p class="bv-meta">Landing: <code>${landingOf(normalizeRole(role))}</code></p>
    </div>
    <p class="bv-chips">${(keys.length > 0 ? keys : ['(none)']).map(permChip)}</p>
  </section>`;
}

function showCurrentUser() {
  const { user, company } = getLastMe() ?? {};
  const role = user?.role || readStored(sessionKeys.role) || 'unknown';
  // Dropping empty parts keeps the dot from trailing when no e-mail is known.
  write('currentUser', [role, user?.email || readStored(sessionKeys.email)].filter(Boolean).join(' • '));
  write('currentCompany', `Company: ${user?.company_id || company?.company_id || '—'}`);
}

const place = placeOf('profiles');
const loadRoles = recordList(fetchProfiles, (state) => {
  showCurrentUser();
  if (state.is === 'loaded') render(html`<div class="bv-grid halves">${state.reply.map(profileCard)}</div>`, place);
  else
    render(
      html`<div class="bv-card">${state.is === 'failed' ? failedLoad(state.reason, refresh) : loadingList()}</div>`,
      place,
    );
});

function refresh(): Promise<void> {
  cache = 'reload';
  return loadRoles(true);
}

byId('refresh').addEventListener('click', refresh);
void loadRoles();
void signedInUser().then(showCurrentUser);
