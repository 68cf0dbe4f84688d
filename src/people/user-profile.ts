import { render } from 'lit-html';
import { inAddress } from '../runtime/page.ts';
import { reasonOf } from '../runtime/request.ts';
import { safeArray } from '../runtime/text.ts';
import { byId, input, typed, write } from '../ui/by-id.ts';
import { options } from '../ui/choices.ts';
import { setPanelToast, showBadge, showProgress } from '../ui/message-line.ts';
import { onSubmit, placeOf, reporting } from './forms.ts';
import { badgeOf, MILEAGE_BAR, type PortalUser, ROLE_NAMES, statusOf, withMileageBar } from './records.ts';
import { fetchUser, updateUser } from './requests.ts';
import { avatar } from './views.ts';

const asked = inAddress('email');
const [avatarPlace, roleSelect] = [placeOf('avatar'), placeOf('role')];
const fields = byId<HTMLFieldSetElement>('details');
let userPermissions: string[] = [];

function show(user: PortalUser, company?: string) {
  const email = user.email || asked;
  const { label, tone } = badgeOf(statusOf(user, 'invited'));
  userPermissions = safeArray(user.permissions);
  render(avatar(user.name || user.email), avatarPlace);
  write('shownName', user.name || '(No name)');
  write('shownEmail', email);
  showBadge('status', label, tone);
  write('source', `Source: ${user.source || 'unknown'}`);
  write('company', company ? `Company: ${company}` : 'Company');
  byId<HTMLAnchorElement>('emailUser').href = `mailto:${encodeURIComponent(email)}`;
  input('name').value = user.name ?? '';
  input('email').value = email;
  input('mobile').value = user.mobile ?? '';
  input('mileageBar').checked = userPermissions.includes(MILEAGE_BAR);
  render(options([{ value: '', label: 'Select role' }, ...ROLE_NAMES], user.role), roleSelect);
}

/** Says why the user could not be read, if so. */
async function load() {
  write('bvPageSubtitle', 'Loading user record…');
  try {
    const { user = {}, company } = await fetchUser(asked);
    show(user, company);
    write('bvPageSubtitle', 'Edit user details and role.');
    fields.disabled = false;
  } catch (error) {
    write('bvPageSubtitle', 'Unable to load user.');
    return reasonOf(error);
  }
}

async function start() {
  showProgress('message', '');
  const failure = await load();
  byId('tryAgain').hidden = !failure;
  if (failure) setPanelToast('message', failure, false);
}

async function save() {
  if (!typed('email')) throw new Error('Email is required.');
  const permissions = withMileageBar(userPermissions, input('mileageBar').checked);
  const changes = {
    email: typed('email'),
    name: typed('name'),
    mobile: typed('mobile'),
    role: typed('role'),
    permissions,
  };
  // The record is read again afterwards, and would be written over what was typed meanwhile.
  fields.disabled = true;
  try {
    await updateUser(changes, 'Failed to save');
    userPermissions = permissions;
    await load();
    return 'Saved.';
  } finally {
    fields.disabled = false;
  }
}

render(avatar(), avatarPlace);
render(options([{ value: '', label: 'Select role' }], ''), roleSelect);
byId('tryAgain').addEventListener('click', start);
onSubmit('profileForm', 'Saving…', () => reporting('message', 'Saving…', save));
if (asked) {
  void start();
} else {
  write('bvPageSubtitle', 'Missing email in URL.');
  setPanelToast('message', 'Open this page from Users list (View).', false);
}
