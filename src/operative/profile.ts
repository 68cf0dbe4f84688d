import { reasonOf } from '../runtime/request.ts';
import { sessionKeys } from '../runtime/session.ts';
import { readStored } from '../runtime/stored.ts';
import { whileBusy } from '../ui/busy.ts';
import { byId, input } from '../ui/by-id.ts';
import { messageBoxes } from '../ui/message-boxes.ts';
import { readPicture } from '../ui/picture-store.ts';
import { ownRecord } from './own-record.ts';
import { portraitOf, storeWithPortrait } from './portrait.ts';
import { type KeptProfile, PLAIN_MEMBERS, SENSITIVE_MEMBERS } from './records.ts';
import { sendProfile } from './requests.ts';

/**
 * The profile fills itself from the device alone. A new phone knows none of it, and no phone keeps tax numbers or
 * health. So an empty field is sent only when somebody emptied it: changing a boot size must wipe neither the next of
 * kin nor the medical conditions.
 */

const localCopy = ownRecord<KeptProfile>('userProfile');
const messages = messageBoxes({ saved: byId('saved'), failed: byId('failed') });
const photo = byId<HTMLImageElement>('profileImage');
const defaultPicture = photo.src;
/** What the device holds counts too: a field may have been emptied on a day when the save did not get through. */
const answered = new Set<string>(PLAIN_MEMBERS.filter((member) => member in localCopy.read()));

async function fill({ profileImage, ...kept }: Partial<KeptProfile>) {
  for (const member of PLAIN_MEMBERS) if (kept[member]) input(member).value = kept[member];
  const stored = await readPicture(profileImage);
  if (stored) photo.src = stored;
}

let photoIsReady: Promise<unknown> = fill(localCopy.read());

async function showChosenPhoto() {
  const file = input('photoUpload').files?.[0];
  const chosen = file && (await portraitOf(file));
  if (chosen) photo.src = chosen;
}

const answerIn = ({ type, checked, value }: HTMLInputElement) => (type === 'checkbox' ? checked : value);
const answersTo = (members: readonly string[]) =>
  Object.fromEntries(
    members
      .filter((member) => answered.has(member) || answerIn(input(member)))
      .map((member) => [member, answerIn(input(member))]),
  );

async function saveUserProfile() {
  messages.hide();
  await photoIsReady;
  const [plain, sensitive] = [answersTo(PLAIN_MEMBERS), answersTo(SENSITIVE_MEMBERS)];
  const portrait = photo.src === defaultPicture ? '' : photo.src;
  const isKept = await storeWithPortrait(portrait, localCopy.read().profileImage, (profileImage) =>
    localCopy.write({ ...plain, profileImage }),
  );
  try {
    await sendProfile({ ...plain, ...sensitive, ...(portrait && { profileImage: portrait }) });
  } catch (error) {
    return messages.show('failed', `Your profile has not been saved with your company. ${reasonOf(error)}`);
  }
  if (isKept) messages.show('saved', 'Profile saved successfully!', 3000);
  else
    messages.show(
      'failed',
      'Saved with your company, but this device is full: it will not show these details next time.',
    );
}

for (const member of [...PLAIN_MEMBERS, ...SENSITIVE_MEMBERS])
  input(member).addEventListener('input', () => answered.add(member));
input('photoUpload').addEventListener('change', () => (photoIsReady = photoIsReady.then(showChosenPhoto)));
byId('save').addEventListener('click', () => whileBusy(byId('save'), 'Saving…', saveUserProfile));

// A site's list of inductions links here with an operative's id, and the backend gives nobody's profile back.
const personAsked = new URLSearchParams(location.search).get('id');
byId('somebodyElse').hidden = !personAsked || personAsked === readStored(sessionKeys.id);
