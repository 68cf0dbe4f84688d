/** The signature pages from before the sign-off page. Each has an address, words and a record of its own. */

/** What was entered, by the ids of the page's fields. A field that the page lacks is empty. */
export type Entered = Record<'name' | 'operative-id' | 'rams-doc-id' | 'signature', string>;

export interface Fault {
  text: string;
  at?: Exclude<keyof Entered, 'signature'>;
}

export interface OlderPage {
  title: string;
  heading: string;
  back?: string;
  card?: string;
  invitation?: string;
  fields: readonly { id: keyof Entered; label: string; placeholder: string }[];
  padLabel: string;
  /** Fixes the size of the picture that is sent. */
  picture?: { width: number; height: number };
  buttons: readonly [clear: string, submit: string];
  fault(entered: Entered, isBlank: boolean): Fault | false;
  endpoint: string;
  record(entered: Entered): object;
  /** The key under which the last record stays on the device. */
  localCopy?: string;
  /** Without one, the backend's own message is told. */
  success?: string;
  /** The reply must say `success`, and the message stays. */
  isCapture?: boolean;
}

const fullName = { id: 'name', label: 'Full Name *', placeholder: 'Enter your full name' } as const;
const operative = { id: 'operative-id', label: 'Operative ID', placeholder: 'Your operative ID' } as const;
const ramsDocument = {
  id: 'rams-doc-id',
  label: 'RAMS Document ID',
  placeholder: 'Document reference number',
} as const;

const lacksDrawing = (isBlank: boolean): Fault | false => isBlank && { text: 'Please provide your signature' };
const lacksNameOrDrawing = ({ name }: Entered, isBlank: boolean): Fault | false =>
  name ? lacksDrawing(isBlank) : { text: 'Please enter your name', at: 'name' };

const ramsSignature = (entered: Entered) => ({
  name: entered.name,
  operativeId: entered['operative-id'],
  ramsDocId: entered['rams-doc-id'],
  signature: entered.signature,
  timestamp: new Date().toISOString(),
});

export const olderPages = {
  signRams: {
    title: 'Sign RAMS Document - Brontavel',
    heading: 'Sign RAMS Document',
    back: 'Back to Dashboard',
    card: 'RAMS Acknowledgment',
    invitation: 'Please sign to confirm you have read and understood the Risk Assessment & Method Statement',
    fields: [fullName, operative, ramsDocument],
    padLabel: 'Signature *',
    buttons: ['Clear Signature', 'Submit Signature'],
    fault: lacksNameOrDrawing,
    endpoint: '/api/rams/signature',
    record: ramsSignature,
    localCopy: 'lastRAMSSignature',
    success: 'RAMS signature submitted successfully!',
  },
  digitalSignature: {
    title: 'Digital Signature - Brontavel',
    heading: 'Digital Signature',
    back: 'Back',
    card: 'Sign RAMS / Toolbox Talk',
    invitation: 'Please provide your signature to confirm you have read and understood the document',
    fields: [fullName],
    padLabel: 'Signature *',
    buttons: ['Clear Signature', 'Submit Signature'],
    fault: lacksNameOrDrawing,
    endpoint: '/api/signature/save',
    record: ({ name, signature }) => ({ name, signature, timestamp: new Date().toISOString() }),
    localCopy: 'lastSignature',
    success: 'Signature submitted successfully!',
  },
  ramsSignature: {
    title: 'Sign RAMS - Brontavel',
    heading: 'Sign RAMS Document',
    back: 'Back to Dashboard',
    invitation: "Please sign to confirm you've read this document",
    fields: [
      { ...fullName, placeholder: 'Your Full Name' },
      { ...operative, placeholder: 'Operative ID' },
      { ...ramsDocument, placeholder: 'RAMS Doc ID' },
    ],
    padLabel: 'Signature *',
    buttons: ['Clear', 'Submit'],
    fault: lacksNameOrDrawing,
    endpoint: '/api/rams/signature',
    record: ramsSignature,
    success: '✓ Signature submitted successfully!',
  },
  capture: {
    title: 'Sign RAMS/Toolbox Talk',
    heading: 'RAMS / Toolbox Talk Document',
    invitation: 'Please read the document below and sign to confirm you have understood the contents.',
    fields: [{ ...fullName, placeholder: 'Your Full Name' }, operative, { ...ramsDocument, label: 'Document ID *' }],
    padLabel: 'Sign to Confirm Reading',
    buttons: ['Clear', 'Submit Signature'],
    fault(entered, isBlank) {
      const at = (['name', 'rams-doc-id'] as const).find((id) => !entered[id].trim());
      return at ? { text: 'Please enter your name and document ID.', at } : lacksDrawing(isBlank);
    },
    endpoint: '/api/save-rams-signature',
    record: (entered) => ({
      name: entered.name.trim(),
      operative_id: entered['operative-id'].trim(),
      rams_document_id: entered['rams-doc-id'].trim(),
      signature: entered.signature,
    }),
    success: 'Signature saved successfully!',
    isCapture: true,
  },
  plain: {
    title: 'Signature Pad',
    heading: 'Brontavel Signature',
    fields: [{ ...operative, label: 'Operative ID *' }],
    padLabel: 'Signature *',
    picture: { width: 400, height: 200 },
    buttons: ['Clear', 'Save Signature'],
    fault(entered, isBlank) {
      if (isBlank) return { text: 'Please provide a signature first.' };
      return (
        !/^\d+$/.test(entered['operative-id'].trim()) && {
          text: 'Please enter your operative ID, in digits.',
          at: 'operative-id',
        }
      );
    },
    endpoint: '/api/save-signature',
    record: (entered) => ({
      operative_id: Number(entered['operative-id']),
      document_type: 'Toolbox Talk',
      signature_data: entered.signature,
    }),
  },
} satisfies Record<string, OlderPage>;

export type OlderPageName = keyof typeof olderPages;
