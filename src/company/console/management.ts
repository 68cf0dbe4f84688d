/*
 * Draws the console's company, operatives and sites, and makes the changes to them that start from
 * a table row or an add form. `reload` hands a list's entry to its loader, which gives the reply
 * to the entry's `view`; the two table views give each row actions built on `rowEditor`. A
 * successful change leads back to `reload`. A failed one passes through `reloadAfterFailure`,
 * which may refresh the list but still hands the error on. `startManagement` only wires the add
 * forms and loads no list.
 */
import { addOperative, changeOperative, removeOperative } from '../../people/requests.ts';
import { ApiError, reasonOf } from '../../runtime/request.ts';
import { asRecord, asText, firstText, safeArray } from '../../runtime/text.ts';
import { askForm, type FormField } from '../../ui/ask-form.ts';
import { whileShut } from '../../ui/busy.ts';
import { byId, input, typed } from '../../ui/by-id.ts';
import { askYesNo, tell } from '../../ui/dialogs.ts';
import { type MenuAction, recordActions } from '../../ui/menu.ts';
import { changeFrom } from '../../ui/sending.ts';
import { whenSubmitted } from '../../ui/submit.ts';
import { mayHaveArrived, once } from '../../ui/unanswered.ts';
import { ask, askExactly, loaderFor } from './loading.ts';
import { facts, type Fields, padded, type Panel, tableOf } from './panels.ts';

/** The console's company, operatives and sites. After every change the list is read again. */

const roles = [
  { value: 'operative', label: 'Operative' },
  { value: 'site_manager', label: 'Site Manager' },
  { value: 'admin', label: 'Admin' },
];
const siteIncomplete = 'Enter site name and location';

export const managedPanels = {
  company: {
    path: '/api/company/me',
    alert: 'Error loading company: ',
    view: ({ name, email, num_sites, num_operatives }) =>
      padded(
        facts([
          ['Company:', name],
          ['Email:', email],
          ['Sites:', num_sites],
          ['Operatives:', num_operatives],
        ]),
      ),
  },
  operatives: {
    path: '/api/company/operatives',
    alert: 'Error loading operatives: ',
    isExact: true,
    // No column shows `permissions`, but the row carries it on to `operativeActions`, whose editor
    // starts from it.
    view: ({ operatives }) =>
      tableOf(
        'Operatives',
        operatives,
        { Name: 'name', ID: 'id', Email: 'email', Role: 'role', Status: 'status' },
        operativeActions,
      ),
  },
  sites: {
    path: '/api/company/sites',
    alert: 'Error loading sites: ',
    view: ({ sites }) => tableOf('Sites', sites, { Name: 'name', ID: 'id', Location: 'location' }, siteActions),
  },
} satisfies Record<string, Panel>;

type List = keyof typeof managedPanels;

/**
 * Made once per list, since each loader keeps its own order of loads: a later load of sites
 * outdates an earlier one, while a load of operatives does not.
 */
const loaders = { company: loaderFor('company'), operatives: loaderFor('operatives'), sites: loaderFor('sites') };
/**
 * The loader tells a failed read itself, so a change that went through is not reported as failed
 * because the list could not be fetched afterwards.
 */
export const reload = (list: List): Promise<void> => loaders[list](managedPanels[list]);

/** The change may have been made all the same, or a colleague was quicker. */
const reloadAfterFailure = (list: List) => (error: unknown) => {
  // The reload is not awaited, so the error reaches the caller at once. It must be thrown again:
  // swallowed here, a refused addition would go on to reset the form and announce success.
  if (error instanceof ApiError || mayHaveArrived(error)) void reload(list);
  throw error;
};

type EditedList = 'operatives' | 'sites';

/**
 * Undefined when the record is gone from the list; a failed read throws instead.
 */
async function recordNow(list: EditedList, id: string) {
  const reply = await askExactly(managedPanels[list].path, 'Fetch failed');
  const records = safeArray(reply[list]).map(asRecord);
  // The caller's id has been through `asText`, so the record's must be too: a number 7 would not
  // equal the text '7'.
  return records.find((record) => asText(record.id) === id);
}

/** The actions on one row of a list: an editor for some of its fields, or a question before a change. */
function rowEditor(list: EditedList, about: string, id: string) {
  return {
    edit: <Name extends string>(
      label: string,
      fields: FormField<Name>[],
      save: (answers: Record<Name, string>, now?: Fields) => Promise<unknown>,
    ): MenuAction => ({
      label,
      async run() {
        // A colleague may have changed the record since the list was drawn.
        let now: Fields | undefined;
        const readAnew = async () => {
          now = await recordNow(list, id);
          // Empty, null and missing values are left out: a record with an email and a null role
          // gives only the email. `now` keeps the record itself for `save`.
          const known = fields.flatMap(({ name }) => (now?.[name] ? [[name, asText(now[name])]] : []));
          return Object.fromEntries(known) as Partial<Record<Name, string>>;
        };
        // The order of the two catches matters. `reloadAfterFailure` looks at the kind of error to
        // decide whether to read the list again, and the plain Error made after it no longer shows
        // that.
        const send = (answers: Record<Name, string>) =>
          save(answers, now)
            .catch(reloadAfterFailure(list))
            .catch((failure: unknown) => Promise.reject(new Error(`Error: ${reasonOf(failure)}`)));
        await askForm({ title: label, about, fields, verb: 'Save', sending: 'Saving...', readAnew, send });
        await reload(list);
      },
    }),
    confirm: (label: string, question: string, change: () => Promise<unknown>, isDestructive = false): MenuAction => ({
      label,
      isDestructive,
      async run(button) {
        if (!(await askYesNo(question, { about, verb: label, isDestructive }))) return;
        // With both handlers in one `then`, `reloadAfterFailure` sees a failure of the change
        // alone, not one of the reload that follows a success.
        await changeFrom(button, '…', 'Error: ', () => change().then(() => reload(list), reloadAfterFailure(list)));
      },
    }),
  };
}

function notJson(text: string) {
  try {
    // `void` drops the parsed value, so valid text such as `{}` gives undefined, meaning no
    // complaint, while `{a` gives the message.
    return void JSON.parse(text);
  } catch {
    return 'Invalid JSON';
  }
}

/** Flag by flag: a permission that a colleague has taken away meanwhile does not come back with another one. */
function permissionsToSave(entered: unknown, held: Fields, latest: Fields) {
  const typed = asRecord(entered);
  // Any JSON may be sent, and only an object has flags.
  if (typed !== entered || Array.isArray(entered)) return entered;
  // Compared as JSON text, so nested values are judged by content. A flag deleted from the text
  // counts as touched, because undefined differs from the value it held.
  const isTouched = (flag: string) => JSON.stringify(typed[flag]) !== JSON.stringify(held[flag]);
  const flags = Object.keys({ ...held, ...latest, ...typed });
  // Say a and b were held as true, a colleague has since made b false, and a is typed as false: a
  // is touched and takes the typed false, b is not and takes the latest false. A deleted flag
  // becomes undefined, which JSON leaves out of an object.
  return Object.fromEntries(flags.map((flag) => [flag, (isTouched(flag) ? typed : latest)[flag]]));
}

function operativeActions({ name, email, role, status, permissions, ...operative }: Fields): unknown {
  const id = asText(operative.id);
  const who = firstText(name, email);
  const { edit, confirm } = rowEditor('operatives', who, id);
  return recordActions(who, [
    edit(
      'Edit',
      [
        { name: 'email', label: 'Email', type: 'email', value: asText(email), required: 'Enter operative email' },
        { name: 'role', label: 'Role', choices: roles, value: asText(role) },
      ],
      (answers) => changeOperative(id, { user_email: answers.email.trim(), role: answers.role }),
    ),
    edit(
      'Permissions',
      [
        {
          name: 'json',
          label: 'Permissions as JSON',
          type: 'lines',
          value: JSON.stringify(permissions ?? {}, null, 2),
          check: notJson,
        },
      ],
      ({ json }, now) => {
        // `held` is what the editor's text was made from, `now` the record as read again. Without
        // a fresh record `held` stands for both, and then the flags go out as typed.
        const held = asRecord(permissions);
        const flags = permissionsToSave(JSON.parse(json), held, now ? asRecord(now.permissions) : held);
        return changeOperative(id, { permissions: flags }, 'Failed to update permissions');
      },
    ),
    status === 'suspended'
      ? confirm('Reactivate', 'Reactivate this operative?', () =>
          changeOperative(id, { status: 'active' }, 'Failed to reactivate'),
        )
      : confirm('Suspend', 'Suspend (freeze) this operative?', () =>
          changeOperative(id, { status: 'suspended' }, 'Failed to suspend'),
        ),
    confirm('Remove', 'Remove this operative?', () => removeOperative(id), true),
  ]);
}

function siteActions(site: Fields): unknown {
  const id = asText(site.id);
  // The id is encoded so that a slash or question mark in it stays inside this one segment of the
  // path.
  const path = `/api/company/sites/${encodeURIComponent(id)}`;
  const { edit, confirm } = rowEditor('sites', asText(site.name), id);
  return recordActions(asText(site.name), [
    edit(
      'Edit',
      [
        { name: 'name', label: 'Site Name', value: asText(site.name), required: siteIncomplete },
        { name: 'location', label: 'Location', value: asText(site.location), required: siteIncomplete },
      ],
      ({ name, location }) =>
        ask(path, 'Failed to update site', { method: 'PUT', body: { name: name.trim(), location: location.trim() } }),
    ),
    confirm('Remove', 'Remove this site?', () => ask(path, 'Failed to remove site', { method: 'DELETE' }), true),
  ]);
}

/** `prepare` reads the form at the press, and gives either what is missing or the request for the company's id. */
function addForm(
  id: string,
  list: List,
  done: string,
  prepare: () => string | ((company: string | number) => Promise<unknown>),
) {
  const form = byId<HTMLFormElement>(id);
  form.dataset.byButton = '';
  whenSubmitted(form, () => {
    const add = prepare();
    if (typeof add === 'string') return tell(add);
    return changeFrom(form.querySelector<HTMLButtonElement>('.primary')!, 'Adding…', 'Error: ', async () => {
      await whileShut(form, async () => {
        const company = await ask('/api/company/me', 'No company ID');
        if (!company.id) throw new Error('No company ID');
        await add(company.id as string | number).catch(reloadAfterFailure(list));
        // Reached only when the addition succeeded, so after a failure the typed values are still
        // in the form.
        form.reset();
      });
      void tell(done);
      await reload(list);
    });
  });
}

export function startManagement() {
  addForm('addOperative', 'operatives', 'Operative added!', () => {
    const operative = { user_email: typed('operativeEmail'), role: input('operativeRole').value };
    return operative.user_email ? (company) => addOperative(company, operative) : 'Enter operative email';
  });
  addForm('addSite', 'sites', 'Site added and folders created!', () => {
    const site = { name: typed('siteName'), location: typed('siteLocation') };
    if (!site.name || !site.location) return siteIncomplete;
    return (subcontractor_id) =>
      ask('/api/sites', 'Failed to create site', {
        method: 'POST',
        body: { ...site, subcontractor_id },
        tellsError: true,
        through: once({ about: site.name, key: site.name }),
      });
  });
}
