import { sameSitePath } from '../runtime/next.ts';

/** What operatives sign, and how the screens that ask for a signature find the way there and back. */

export const signableDocuments = { RAMS: 'RAMS', TOOLBOX: 'Toolbox Talk', PERMIT: 'Permit' } as const;
export type SignableDocType = keyof typeof signableDocuments;

const signOffScreen = '/operative/user-sign-rams';

/** The address that opens the sign-off page for a document. */
export interface SignOffLink {
  doc_type: string;
  doc_id: number | string;
  version: number | string;
  operative_id?: number | string;
  return_to?: string;
}

export function signOffAddress({ doc_type, doc_id, version, operative_id, return_to }: SignOffLink) {
  const query = new URLSearchParams({ doc_type, doc_id: String(doc_id), version: String(version) });
  if (operative_id) query.set('operative_id', String(operative_id));
  if (return_to) query.set('return_to', return_to);
  return `${signOffScreen}?${query}`;
}

export interface SignedDocument {
  doc_type: string;
  doc_id: number;
  version: number;
}

/** Tells the page that asked for the signature what was signed. */
export function signOffReturn(
  returnTo: string,
  { doc_type, doc_id, version }: SignedDocument,
  origin = location.origin,
): string {
  const address = new URL(returnTo, origin);
  const told = { signed: 1, doc_type, doc_id, version };
  for (const [name, value] of Object.entries(told)) address.searchParams.set(name, String(value));
  return sameSitePath(address.href, origin);
}

/** The page's address without what `signOffReturn` put there. */
export function withoutSignOffReturn({ pathname, search }: Location): string {
  const query = new URLSearchParams(search);
  for (const name of ['signed', 'doc_type', 'doc_id', 'version']) query.delete(name);
  return String(query) ? `${pathname}?${query}` : pathname;
}

export interface SignatureInboxItem {
  doc_type?: string;
  doc_id?: number | string;
  version?: number | string;
  operative_id?: number | string;
  title?: string;
  site_name?: string;
  date_issued?: string;
  created_at?: string;
  status?: string;
}
