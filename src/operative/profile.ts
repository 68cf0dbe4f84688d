import { reasonOf } from '../runtime/request.ts';
import { whileBusy } from '../ui/busy.ts';
import { byId, input } from '../ui/by-id.ts';
import { messageBoxes } from '../ui/message-boxes.ts';
import { readPicture } from '../ui/picture-store.ts';
import { ownRecord } from './own-record.ts';
import { portraitOf, storeWithPortrait } from './portrait.ts';
import { type KeptProfile, PLAIN_MEMBERS, SENSITIVE_MEMBERS } from './records.ts';
import { sendProfile } from './requests.ts';

/**
 * The profile fills itself from the device, which never holds tax numbers or health. Those fields are therefore empty
 * at every visit, and are sent only when touched: changing a boot size must not wipe somebody's medical conditions.
 */

const localCopy = ownRecord<KeptProfile>('userProfile');
const messages = messageBoxes({ saved: byId('saved'), failed: byId('failed') });
const photo = byId<HTMLImageElement>('profileImage');
const touched = new Set<string>();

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
  Object.fromEntries(members.map((member) => [member, answerIn(input(member))]));

async function saveUserProfile() {
  messages.hide();
  await photoIsReady;
  const plain = { ...answersTo(PLAIN_MEMBERS), profileImage: photo.src } as KeptProfile;
  const sensitive = answersTo(SENSITIVE_MEMBERS.filter((member) => touched.has(member)));
  const isKept = await storeWithPortrait(photo.src, localCopy.read().profileImage, (profileImage) =>
    localCopy.write({ ...plain, profileImage }),
  );
  try {
    await sendProfile({ ...plain, ...sensitive });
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

for (const member of SENSITIVE_MEMBERS) input(member).addEventListener('input', () => touched.add(member));
input('photoUpload').addEventListener('change', () => (photoIsReady = photoIsReady.then(showChosenPhoto)));
byId('save').addEventListener('click', () => whileBusy(byId('save'), 'Saving…', saveUserProfile));
