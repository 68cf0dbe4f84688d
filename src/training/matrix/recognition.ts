import { asText, firstText, safeArray } from '../../runtime/text.ts';
import type { CscsScanResult, TrainingRecord } from '../records.ts';

/** From what was read on a card to the form, and from the form to a record. */

export const CARD_FIELDS = [
  'name',
  'awardingBody',
  'cscsNumber',
  'category',
  'cardExpiry',
  'qualifications',
  'induction',
  'trainingCost',
] as const;
export type CardField = (typeof CARD_FIELDS)[number];

/** What a scan adds to a record without standing in the form. */
export interface Recognition {
  front: string | null;
  back: string | null;
  docType: 'card' | 'certificate';
}

export function readScan(scan: CscsScanResult) {
  const stored = (side: string) => scan.uploaded_files?.find(({ field }) => field === side)?.name || null;
  const isCertificate = firstText(scan.card_type, scan.scheme).toLowerCase() === 'certificate';
  const recognition: Recognition = {
    front: stored('front'),
    back: stored('back'),
    docType: isCertificate ? 'certificate' : 'card',
  };
  const fields = {
    name: asText(scan.name),
    cscsNumber: asText(scan.cscs_number),
    category: asText(scan.occupation),
    awardingBody: firstText(scan.awarding_body, scan.scheme),
    cardExpiry: firstText(scan.expiry, scan.inferred_expiry),
    qualifications: [...new Set(safeArray(scan.qualifications).map(asText).filter(Boolean))].join(', '),
    // No card tells it.
    induction: '',
  };
  return { recognition, fields, text: scan.raw_text || (scan.sides ?? []).map(({ text }) => text).join('\n---\n') };
}

export function recordOf(form: Record<CardField, string>, recognition?: Recognition): TrainingRecord {
  const text = (field: CardField) => form[field].trim() || null;
  return {
    name: form.name.trim(),
    awarding_body: text('awardingBody'),
    cscs_number: text('cscsNumber'),
    job_title: text('qualifications'),
    category: text('category'),
    first_aid_expiry: null,
    manual_handling_expiry: null,
    plant_expiry: text('cardExpiry'),
    doc_front_path: recognition?.front ?? null,
    doc_back_path: recognition?.back ?? null,
    doc_type: recognition?.docType ?? 'card',
    training_cost: Number.parseFloat(form.trainingCost) || 0,
    induction: text('induction') ?? undefined,
    ...(recognition && { qualifications: text('qualifications') }),
  };
}
