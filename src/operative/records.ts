/** These travel to the backend alone and are never kept on the device. */
export const SENSITIVE_MEMBERS = ['ni', 'utr', 'medConditions', 'havs', 'backJoint', 'respiratory'] as const;
export const PLAIN_MEMBERS = [
  'fullName',
  'mobile',
  'email',
  'nokName',
  'nokContact',
  'hiVis',
  'shirtSize',
  'trouserSize',
  'bootSize',
] as const;

export type KeptProfile = Record<(typeof PLAIN_MEMBERS)[number] | 'profileImage', string>;

/** A member that is absent stays as the backend has it. */
export type OperativeProfile = Partial<KeptProfile & Record<(typeof SENSITIVE_MEMBERS)[number], string | boolean>>;

export const INCIDENT_TYPES = [
  'Near Miss',
  'Hazard Spotted',
  'Minor Injury',
  'Major Injury',
  'Equipment Damage',
  'Unsafe Behavior',
  'Environmental Issue',
];

export interface SafetyIncidentReport {
  type: string;
  /** Local time, YYYY-MM-DDTHH:MM. */
  date: string;
  location: string;
  description: string;
  actionsTaken: string;
  witnesses: string;
  injured: string;
  submittedAt: string;
}

export interface HseTestResult {
  operative_name: string;
  score: number;
  date_completed: string;
}
