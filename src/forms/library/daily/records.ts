export interface FormTemplate {
  id: number | string;
  form_number: string;
  title: string;
  frequency: string;
}

export interface MyFormItem {
  completed: boolean;
  mandatory: boolean;
  submission_id?: number | string;
  template: FormTemplate;
}

export interface DailyFormSubmission {
  id: number | string;
  status: string;
}

export interface Place {
  latitude: number | null;
  longitude: number | null;
}

export const signatureMethods = {
  fingerprint: { label: 'Fingerprint', icon: 'fingerprint' },
  facial: { label: 'Face ID', icon: 'scan-face' },
  pin: { label: 'Security PIN', icon: 'key-round' },
  drawn: { label: 'Draw Signature', icon: 'signature' },
};

export type SignatureMethod = keyof typeof signatureMethods;

export interface SubmissionSignature extends Place {
  signature_type: SignatureMethod;
  signature_data: string | null;
  /** The backend expects this word for every method. Nothing on the device verifies it. */
  verification_method: 'biometric';
}

export const demoSite = { id: 1, name: 'Deansgate Basement', location: 'Manchester' };
