/** What an operative has entered on the sign-off page, checked before it is sent. */

export type FieldName = 'doc_type' | 'doc_id' | 'version' | 'operative_id' | 'operative_name';

export interface SignedBy {
  doc_type: string;
  doc_id: number;
  version: number;
  operative_id: number;
  operative_name: string;
}

export interface Fault {
  fault: string;
  at: FieldName | 'signature';
}

type Checked = { document: SignedBy } | Fault;

const readNumber = (text: string) => (/^[+-]?(\d+\.?\d*|\.\d+)$/.test(text) ? Number(text) : NaN);

/** The first thing that is wrong, in the order in which people fill in the form; numbers are looked at last. */
export function checkSignature(entered: Record<FieldName, string>, isSigned: boolean): Checked {
  const doc_type = entered.doc_type.toUpperCase();
  const doc_id = readNumber(entered.doc_id);
  const version = readNumber(entered.version || '1');
  const operative_id = readNumber(entered.operative_id);
  const { operative_name } = entered;

  const tests: [boolean, FieldName | 'signature', string][] = [
    [doc_type !== '', 'doc_type', 'Please choose a document type.'],
    [entered.doc_id !== '', 'doc_id', 'Document ID is required.'],
    [entered.operative_id !== '', 'operative_id', 'Operative ID is required.'],
    [operative_name !== '', 'operative_name', 'Full name is required.'],
    [isSigned, 'signature', 'Please provide your signature.'],
    [doc_id > 0, 'doc_id', 'Document ID must be a positive number.'],
    [version > 0, 'version', 'Version must be a positive number.'],
    [operative_id > 0, 'operative_id', 'Operative ID must be a positive number.'],
  ];
  const failed = tests.find(([holds]) => !holds);
  if (failed) return { fault: failed[2], at: failed[1] };
  return { document: { doc_type, doc_id, version, operative_id, operative_name } };
}
