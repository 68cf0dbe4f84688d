import { uid } from './records.ts';

/** The folder that an Authorising Officer keeps for each operative. */

export const folderRoles = ['Operative', 'Supervisor', 'Tester', 'Authorised Person'];
export const validities = ['Unknown', 'Valid', 'Expired'];

export interface Competence {
  name: string;
  role: string;
  qualifyingSupervisorName?: string;
  qualifyingSupervisorResp?: string;
  supervisorName?: string;
  supervisorResp?: string;
  scope: string[];
  passport: string;
  /** Drug and alcohol testing. */
  da: string;
  /** Occupational health. */
  oh: string;
  heaCompliant?: boolean;
  hersCompliant?: boolean;
  notes: string;
}

export interface OperativeFolder extends Competence {
  id: string;
  createdAt: string;
  status: string;
  statusTs: string;
  /** Newest first. */
  history: FolderHistoryEntry[];
}

export interface FolderHistoryEntry {
  action: string;
  at: string;
}

export const scopeIn = (typed: string) =>
  typed
    .split(',')
    .map((part) => part.trim())
    .filter(Boolean);

export function newFolder(competence: Competence): OperativeFolder {
  const at = new Date().toISOString();
  const history = [{ action: 'Created & Approved', at }];
  return { id: uid('OP', 4), createdAt: at, ...competence, status: 'Approved', statusTs: at, history };
}

export function toggled(folder: OperativeFolder): OperativeFolder {
  const status = folder.status === 'Approved' ? 'Withdrawn' : 'Approved';
  const at = new Date().toISOString();
  return {
    ...folder,
    status,
    statusTs: at,
    history: [{ action: `Status set to ${status}`, at }, ...(folder.history ?? [])],
  };
}

const allValid = { passport: 'Valid', da: 'Valid', oh: 'Valid', notes: '' };

export const demoCompetences: Competence[] = [
  { ...allValid, name: 'Ben Ashworth', role: 'Operative', scope: ['Lighting faults', 'Sign repairs'] },
  {
    ...allValid,
    name: 'Stuart Bell',
    role: 'Supervisor',
    scope: ['LV isolation', 'Feeder pillar works'],
    oh: 'Unknown',
  },
];
