import { reasonOf } from '../runtime/request.ts';
import { sessionKeys } from '../runtime/session.ts';
import { readStored } from '../runtime/stored.ts';
import { safeArray } from '../runtime/text.ts';
import { whileBusy } from '../ui/busy.ts';
import { byId, input } from '../ui/by-id.ts';
import { dropFormerEntries } from '../ui/former-entries.ts';
import { messageBoxes } from '../ui/message-boxes.ts';
import { readPicture } from '../ui/picture-store.ts';
import { isInDoubt } from '../ui/unanswered.ts';
import { ownRecord } from './own-record.ts';
import { portraitOf, storeWithPortrait } from './portrait.ts';
import { type KeptProfile, PLAIN_MEMBERS, SENSITIVE_MEMBERS } from './records.ts';
import { sendProfile } from './requests.ts';

/**
 * The profile fills itself from the device alone. A new phone knows none of it, an old one what was true long ago, and
 * no phone keeps tax numbers or health. So only what was entered here is sent: changing a boot size must neither wipe
 * the medical conditions nor bring back the former next of kin.
 */

/** `unsent` names what an earlier save still owes the company. */
const localCopy = ownRecord<KeptProfile & { unsent: string[] }>('userProfile');
const messages = messageBoxes({ saved: byId('saved'), failed: byId('failed') });
const fields = [...PLAIN_MEMBERS, ...SENSITIVE_MEMBERS];
const photo = byId<HTMLImageElement>('profileImage');
const defaultPicture = photo.src;

async function fill({ profileImage, ...kept }: Partial<KeptProfile>) {
  for (const member of PLAIN_MEMBERS) if (kept[member]) input(member).value = kept[member];
  const stored = await readPicture(profileImage);
  if (stored) photo.src = stored;
}

let photoIsReady: Promise<unknown> = fill(localCopy.read());

function answerTo(member: string) {
  if (member === 'profileImage') return photo.src === defaultPicture ? '' : photo.src;
  const { type, checked, value } = input(member);
  return type === 'checkbox' ? checked : value;
}

const answersTo = (members: Iterable<string>) =>
  Object.fromEntries([...members].map((member) => [member, answerTo(member)]));

dropFormerEntries(PLAIN_MEMBERS.map((member) => input(member)));

/** What the company has, as far as this device knows. */
let held: Record<string, unknown> = localCopy.read();
const unsent = new Set(safeArray<string>(held.unsent));

/** A new phone offers sizes, and somebody may have typed before this script had arrived. */
function noteWhatIsNew() {
  for (const member of fields) if (answerTo(member) && answerTo(member) !== held[member]) unsent.add(member);
}

async function showChosenPhoto() {
  const file = input('photoUpload').files?.[0];
  const chosen = file && (await portraitOf(file));
  if (!chosen) return;
  photo.src = chosen;
  unsent.add('profileImage');
}

const keep = (profileImage = '') =>
  localCopy.write({
    ...answersTo(PLAIN_MEMBERS),
    profileImage,
    unsent: [...PLAIN_MEMBERS, 'profileImage'].filter((member) => unsent.has(member)),
  });

async function saveUserProfile() {
  messages.hide();
  await photoIsReady;
  noteWhatIsNew();
  // The device may have lost it.
  if (!answerTo('profileImage')) unsent.delete('profileImage');
  const sent = answersTo(unsent);
  const isKept = await storeWithPortrait(String(answerTo('profileImage')), localCopy.read().profileImage, keep);
  try {
    await sendProfile(sent);
  } catch (error) {
    const verdict = isInDoubt(error) ? '' : 'Your profile has not been saved with your company. ';
    return messages.show('failed', verdict + reasonOf(error));
  }
  held = { ...held, ...sent };
  for (const member of unsent) if (answerTo(member) === sent[member]) unsent.delete(member);
  if (!isKept) {
    const loss = 'Saved with your company, but this device is full: it will not show these details next time.';
    return messages.show('failed', loss);
  }
  keep(localCopy.read().profileImage);
  messages.show('saved', 'Profile saved successfully!', 3000);
}

for (const member of fields) input(member).addEventListener('input', () => unsent.add(member));
input('photoUpload').addEventListener('change', () => (photoIsReady = photoIsReady.then(showChosenPhoto)));
byId('save').addEventListener('click', () => whileBusy(byId('save'), 'Saving…', saveUserProfile));

// A site's list of inductions links here with an operative's id, and the backend gives nobody's profile back.
const personAsked = new URLSearchParams(location.search).get('id');
byId('somebodyElse').hidden = !personAsked || personAsked === readStored(sessionKeys.id);
