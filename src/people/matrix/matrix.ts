import { nothing, render } from 'lit-html';
import { getLastMe, learnCompany } from '../../runtime/me.ts';
import { COMPANY_ADMIN_ROLES, normalizeRole } from '../../runtime/roles.ts';
import { readStoredRecord, writeStored } from '../../runtime/stored.ts';
import { wireActions } from '../../ui/actions.ts';
import { askForm } from '../../ui/ask-form.ts';
import { byId, input, typed, write } from '../../ui/by-id.ts';
import { askYesNo, tell } from '../../ui/dialogs.ts';
import { showBadge } from '../../ui/message-line.ts';
import { saveFile } from '../../ui/save-file.ts';
import { debounce } from '../../ui/timing.ts';
import { permsView, rolesView } from './matrix-view.ts';
import { defaultMatrix, type MatrixRole, type ModuleKey, presets, repaired } from './records.ts';
import { showUsersByRole } from './users-by-role.ts';

const storageKey = 'brontavel_subcontractor_rbac_v1';
const notStored = 'Not saved: this browser’s storage is full or switched off. Use “Export JSON” to keep your changes.';

let matrix = defaultMatrix();
let activeRoleId = matrix.roles[0]?.id;
let isStored = false;

const [rolesPlace, permsPlace] = [byId('roles'), byId('perms')];
const roleWithId = (wanted?: string) => matrix.roles.find(({ id }) => id === wanted);

function draw() {
  const active = roleWithId(activeRoleId);
  const search = typed('roleSearch').toLowerCase();
  const listed = matrix.roles.filter(({ name, about }) =>
    [name, about].some((text) => text.toLowerCase().includes(search)),
  );
  render(
    rolesView(listed, active, (id) => openRole(id, id !== activeRoleId)),
    rolesPlace,
  );
  write('roleTitle', `Role: ${active?.name ?? '-'}`);
  write('roleHint', active?.about ?? 'Select a role on the left to edit permissions.');
  render(active ? permsView(active, togglePerm) : nothing, permsPlace);
  showBadge('storage', `Local Demo | ${isStored ? 'Saved' : 'Not saved'}`, isStored ? 'good' : 'bad');
}

async function openRole(id: string, asksForRights: boolean) {
  if (asksForRights && roleWithId(id)?.requiresPassword) {
    const ownRole = normalizeRole(getLastMe()?.user?.role);
    if (!COMPANY_ADMIN_ROLES.some((admitted) => admitted === ownRole)) return tell('Admin access denied.');
    await tell('✅ Admin access granted!');
  }
  activeRoleId = id;
  draw();
  // On a phone the permissions stand far below the list.
  byId('roleTitle').scrollIntoView({ block: matchMedia('(max-width: 980px)').matches ? 'start' : 'nearest' });
}

const settleSavedLine = debounce(() => isStored && write('savedLine', 'Saved. Ready for API wiring later.'), 1600);

function persistRBAC() {
  isStored = writeStored(storageKey, JSON.stringify(matrix));
  write('savedLine', isStored ? 'OK Saved to localStorage (demo).' : notStored);
  settleSavedLine();
  draw();
}

/** The first refusal is told in a dialog: the line that tells of each may be out of sight. */
function keep() {
  const wasStored = isStored;
  persistRBAC();
  if (wasStored && !isStored) void tell(notStored);
}

function grant(change: (perms: MatrixRole['perms']) => MatrixRole['perms']) {
  const role = roleWithId(activeRoleId);
  if (!role) return;
  role.perms = change(role.perms);
  keep();
}

function togglePerm(key: ModuleKey) {
  grant((perms) => ({ ...perms, [key]: !perms[key] }));
}

function saveAll() {
  persistRBAC();
  const saved =
    'Saved (demo): Roles & permissions stored to localStorage.\n\nNext step: wire to /api/company/{id}/rbac.';
  return tell(isStored ? saved : notStored);
}

async function resetDefaults() {
  if (!(await askYesNo('Reset roles & permissions back to demo defaults?', { verb: 'Reset', isDestructive: true })))
    return;
  matrix = defaultMatrix();
  activeRoleId = matrix.roles[0]?.id;
  keep();
}

async function duplicateRole() {
  const source = roleWithId(activeRoleId);
  if (!source) return;
  const copyName = `${source.name} (Copy)`;
  const answers = await askForm({
    title: 'Duplicate role',
    about: source.name,
    verb: 'Duplicate',
    fields: [
      {
        name: 'id',
        label: "New role id (no spaces, e.g. 'temp_supervisor'):",
        required: 'Enter an id for the new role.',
        check: (id) => roleWithId(id) && 'That id already exists.',
      },
      { name: 'name', label: 'New role display name:', value: copyName },
    ],
  });
  if (!answers) return;
  const [id, name] = [answers.id.trim(), answers.name.trim() || copyName];
  matrix.roles.push({ id, name, about: 'Custom role (copied).', perms: { ...source.perms } });
  activeRoleId = id;
  keep();
}

const exportJSON = () =>
  saveFile('brontavel-roles-permissions.json', JSON.stringify(matrix, null, 2), 'application/json');

async function start() {
  // Until it is known whose matrix to read there seems to be none, and the defaults would take its place.
  await learnCompany();
  const stored = repaired(readStoredRecord(storageKey));
  matrix = stored ?? matrix;
  activeRoleId = matrix.roles[0]?.id;
  isStored = Boolean(stored) || writeStored(storageKey, JSON.stringify(matrix));

  for (const place of [rolesPlace, permsPlace]) place.replaceChildren();
  wireActions(document.body, {
    ...Object.fromEntries(Object.entries(presets).map(([name, preset]) => [name, { run: () => grant(preset) }])),
    save: { run: saveAll },
    reset: { run: resetDefaults },
    duplicate: { run: duplicateRole },
    export: { run: exportJSON },
  });
  byId('roleSearch').addEventListener('input', draw);
  byId('quickRole').addEventListener('change', () => {
    const id = input('quickRole').value;
    input('quickRole').value = '';
    if (id) void openRole(id, true);
  });
  // The next change made here would otherwise write over what another window has stored.
  addEventListener('storage', ({ key }) => {
    if (key !== storageKey) return;
    matrix = repaired(readStoredRecord(storageKey)) ?? matrix;
    draw();
  });
  draw();
  showUsersByRole(() => matrix);
}

void start();
