export const QUESTIONS_IN_A_TEST = 20;
export const PASS_MARK = 16;
export const TIME_LIMIT = 30 * 60_000;
export const YEARS_VALID = 5;

export const NO_INDUSTRY_CARD = 'The card comes from a practice test on this device. It is no industry card.';

export interface Question {
  subject: string;
  text: string;
  options: string[];
  /** The position of the right option. */
  right: number;
}

export interface Pass {
  number: string;
  score: number;
  /** The occupation whose questions were asked. */
  occupation: string;
  /** ISO 8601. */
  passedAt: string;
}

export interface Candidate {
  name: string;
  email: string;
  phone: string;
  occupation: string;
  dob: string;
  company: string;
  photo: string;
  pass: Pass;
}
