/** What the hosted sign-in service's refusals mean to the person. */
const messages: Record<string, string> = {
  'auth/invalid-credential': 'Incorrect email or password. Please try again.',
  'auth/user-not-found': 'No account found with this email address.',
  'auth/wrong-password': 'Incorrect password. Please try again.',
  'auth/invalid-email': 'Invalid email address format.',
  'auth/user-disabled': 'This account has been disabled. Contact support.',
  'auth/too-many-requests': 'Too many failed login attempts. Please try again later.',
  'auth/email-already-in-use': 'There is an account with this email address already.',
  'auth/weak-password': 'Please choose a longer password.',
  'auth/network-request-failed': 'Network error. Please check your internet connection.',
};

/**
 * An error without a code gives empty text. Null or undefined must not be passed, because reading
 * a field of either throws.
 */
export const codeOf = (error: unknown) => (error as { code?: string }).code ?? '';

/**
 * Undefined for a code that the table does not list, and for an error without one, so the caller
 * needs wording of its own for that.
 */
export const signInRefusal = (error: unknown): string | undefined => messages[codeOf(error)];
