import type { InductionTemplate } from '../../../src/induction/records.ts';
import { kind } from '../../store.ts';

export interface InductionQrToken {
  token: string;
  company_id: string;
  site_id: string;
  site_name: string;
}

export const inductionInvites = kind<InductionQrToken>('induction_invites');
export const inductionTemplates = kind<InductionTemplate>('induction_templates');
