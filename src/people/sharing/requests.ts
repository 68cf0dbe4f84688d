/*
 * Holds the backend calls for making, sending and redeeming share codes, and builds the address of
 * a shared upload. Codes and path parts pass through `asSegment` before they enter an address.
 */
import { apiData } from '../../runtime/request.ts';
import { once } from '../../ui/unanswered.ts';
import { asSegment } from '../records.ts';
import { ask, post } from '../requests.ts';

export interface ShareCode {
  code: string;
  expires_at?: string;
}

export interface SharedRecord {
  name?: string;
  cscs_number?: string;
  plant_expiry?: string;
  doc_front_path?: string;
}

export const generateCode = (operative_id: number | null, expires_in_days: number) =>
  post<ShareCode>('/api/access/generate', 'Generate failed', { operative_id, expires_in_days });

/**
 * `once` is told the address or number that `to` carries, whichever key is present.
 */
export const sendCode = (code: string, to: { email: string } | { phone: string }) =>
  apiData('/api/access/send', {
    method: 'POST',
    body: { code, ...to },
    through: once({ about: 'email' in to ? to.email : to.phone }),
  });

/**
 * Being `async`, it turns a throw while the path is built into a rejection.
 */
export const validateCode = async (code: string) =>
  ask<{ records?: SharedRecord[] }>(`/api/access/validate/${asSegment(code)}`, 'Invalid or expired code');

/** The path comes with a record, and must not lead out of the uploads. */
export const uploadAt = (path: string) => `/api/uploads/${path.split(/[/\\]/).map(asSegment).join('/')}`;
