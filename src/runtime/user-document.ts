import { connectFirestoreEmulator, doc, getDoc, getFirestore, setDoc } from 'firebase/firestore/lite';
import { hostedAuth } from './hosted.ts';

/** The document that the hosted service keeps for each of its users. Registration writes it before a company exists. */

async function documentOf(uid: string) {
  const { app, emulatorConfig } = await hostedAuth();
  const store = getFirestore(app);
  if (emulatorConfig) connectFirestoreEmulator(store, emulatorConfig.host, emulatorConfig.port ?? 80);
  return doc(store, 'users', uid);
}

export async function readUserDocument<T extends object>(uid: string): Promise<T | undefined> {
  return (await getDoc(await documentOf(uid))).data() as T | undefined;
}

/** Fields that are not named keep what they hold. */
export async function writeUserDocument(uid: string, fields: object) {
  await setDoc(await documentOf(uid), fields, { merge: true });
}
