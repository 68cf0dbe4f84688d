import type { RamsReview, RamsReviewFinding } from '../../../src/rams/records.ts';
import { kind } from '../../store.ts';

/** An uploaded or generated RAMS. Its id is the asset number by which the review portal asks for it. */
export interface RamsFile {
  company_id: string;
  /** Ends in random letters, for whoever knows the name may read the file. */
  filename: string;
  /** Where it was put in the drive. */
  path: string;
  /** The number of an upload's bytes in `store.bytes`. */
  content?: number;
  text: string;
  isGenerated: boolean;
}

export const ramsFiles = kind<RamsFile>('rams_files');

export const sheetSignatures = kind<{ file_id: number; name: string; signed_at: string }>('rams_sheet_signatures');

export interface SavedReview extends RamsReview {
  filename: string;
  site_id: string;
  subcontractor_id: string;
  findings: RamsReviewFinding[];
}

export const reviews = kind<SavedReview>('rams_reviews');

/** What the stand-in learns of a company's own RAMS: the words and the order of its headings. */
export const learnedTemplates = kind<{ template_name: string; headings: string[]; use_count: number }>(
  'rams_templates',
);
