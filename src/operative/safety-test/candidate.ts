import { asText } from '../../runtime/text.ts';
import { ownRecord } from '../own-record.ts';
import type { Candidate } from './records.ts';

export const candidate = ownRecord<Candidate>('brontavelUser');
export const occupationOfCandidate = () => asText(candidate.read().occupation) || 'general';
