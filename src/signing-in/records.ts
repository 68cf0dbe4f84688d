/** What the backend says about somebody who signs in. Any of it may be missing. */
export interface SignInReply {
  ok?: boolean;
  email?: string;
  user?: { id?: number | string; email?: string; contact_name?: string; role?: string; [field: string]: unknown };
  error?: string;
  message?: string;
  /** The second step was passed already today. */
  skip_2fa?: boolean;
  phone_masked?: string;
}
