import { browserPopupRedirectResolver, GoogleAuthProvider, signInWithPopup } from 'firebase/auth';
import { hostedAuth, type SignedIn, signedIn } from './hosted.ts';

/** Signs in with a Google account in a window of its own. */
export async function signInWithGoogle(): Promise<SignedIn & { name: string }> {
  const { user } = await signInWithPopup(await hostedAuth(), new GoogleAuthProvider(), browserPopupRedirectResolver);
  return { ...(await signedIn(user)), name: user.displayName ?? '' };
}
