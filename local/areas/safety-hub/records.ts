import type { ActionStatus, RiskRating } from '../../../src/safety-hub/hazards/records.ts';
import type { DocumentBlock, TemporaryWorksItem } from '../../../src/safety-hub/plans/records.ts';
import { found } from '../../area.ts';
import { kind, type Reach, type Saved } from '../../store.ts';
import { logEvent } from '../registers/records.ts';
import { sitesOf } from '../sites/records.ts';

/** What hazards and the actions against them have in common: somebody has to see to them by some day. */
export interface Tracked {
  /** The site's job code; empty for a report that names no site. */
  site_id: string;
  status: ActionStatus;
  assigned_to_user_id: string | null;
  due_date: string | null;
  updated_at: string;
}

export interface SavedHazard extends Tracked {
  title: string;
  description: string;
  category: string;
  risk_rating: RiskRating | '';
  controls: string;
  created_by_display_name: string;
}

export interface SavedAction extends Tracked {
  action_text: string;
  priority: RiskRating;
  source_type?: string;
  source_id?: string;
  close_evidence_note?: string;
}

export interface SavedAttachment {
  /** The key of its hazard or action. */
  record: string;
  original_filename: string;
  /** Where the file lies in the drive. */
  stored_filename: string;
  note: string;
  created_at: string;
}

/** A document with its one version, which has the document's number. */
export interface SavedSiteDocument {
  site_id: string;
  doc_type: 'CPP' | 'MHA';
  title: string;
}

export type SavedBlock = Omit<DocumentBlock, 'id'> & { version_id: number; sort_order: number };
export type SavedTemporaryWorks = Omit<TemporaryWorksItem, 'id'> & { site_id: string };

export const hazards = kind<SavedHazard>('hazards');
export const correctiveActions = kind<SavedAction>('corrective_actions');
export const hazardAttachments = kind<SavedAttachment>('hazard_attachments');
export const siteDocuments = kind<SavedSiteDocument>('site_block_documents');
export const documentBlocks = kind<SavedBlock>('site_document_blocks');
export const temporaryWorks = kind<SavedTemporaryWorks>('temporary_works');

export const hazardKey = ({ id }: { id: number }) => `HZ-${id}`;
export const actionKey = ({ id }: { id: number }) => `AC-${id}`;

export const hazardNamed = (reach: Reach, key = '') =>
  found(hazards(reach).get(/^HZ-(\d+)$/.exec(key)?.[1] ?? 0), 'Hazard');
export const actionNamed = (reach: Reach, key = '') =>
  found(correctiveActions(reach).get(/^AC-(\d+)$/.exec(key)?.[1] ?? 0), 'Action');

/** People type the site into the hub's site bar: its job code in any case, or its number. */
export function siteNamed(reach: Reach, name: unknown) {
  const wanted = String(name ?? '')
    .trim()
    .toLowerCase();
  const sites = sitesOf(reach);
  return found(sites.first(({ site_id }) => site_id.toLowerCase() === wanted) ?? sites.get(wanted), 'Site');
}

const unassigned = () =>
  ({ status: 'open', assigned_to_user_id: null, due_date: null, updated_at: new Date().toISOString() }) as const;

/** Puts a hazard into the register and into its site's activity, where managers see it. */
export function raiseHazard(reach: Reach, hazard: Pick<SavedHazard, 'site_id' | 'title'> & Partial<SavedHazard>) {
  const blank = { description: '', category: '', risk_rating: '', controls: '', created_by_display_name: '' } as const;
  const raised = hazards(reach).add({ ...blank, ...unassigned(), ...hazard });
  logEvent(reach, raised.site_id, `Hazard ${hazardKey(raised)} raised: ${raised.title}`, raised.updated_at);
  return raised;
}

export function raiseAction(reach: Reach, action: Pick<SavedAction, 'site_id' | 'action_text'> & Partial<SavedAction>) {
  const raised = correctiveActions(reach).add({ priority: 'Medium', ...unassigned(), ...action });
  logEvent(reach, raised.site_id, `Action ${actionKey(raised)} raised: ${raised.action_text}`, raised.updated_at);
  return raised;
}

export const isOpen = ({ status }: Tracked) => status !== 'closed';

export const openActionsOf = (reach: Reach, hazard: Saved<SavedHazard>) =>
  correctiveActions(reach)
    .all({ source_type: 'hazard', source_id: hazardKey(hazard) })
    .filter(isOpen);
