import type { ToolSource, WearableMapping, WearableSession } from '../../../src/havs/records.ts';
import { kind, type Reach } from '../../store.ts';

export interface Tool {
  name: string;
  category: string;
  vibration_ms2: number | null;
  is_key_tool: boolean;
  /** The sites on which it may be used. Without a list, on all. */
  site_pks?: number[];
}

export interface Session extends Omit<WearableSession, 'id'> {
  status: 'open' | 'closed';
  tool_source: ToolSource | null;
  /** As it was when the tool was named. Without it the session gives no points. */
  vibration_ms2: number | null;
  needs_tool_confirm: boolean;
}

export const toolsOf = kind<Tool>('tools');

const commonTools = [
  { name: 'Cut off saw, 300 mm', category: 'cutoff_saw', vibration_ms2: 3.3 },
  { name: 'Breaker, 10 kg', category: 'breaker', vibration_ms2: 11.5 },
  { name: 'SDS Max hammer drill', category: 'sds', vibration_ms2: 9.5 },
  { name: 'HF poker, 57 mm', category: 'poker', vibration_ms2: 4 },
  { name: 'Plate compactor', category: '', vibration_ms2: 5.5 },
  { name: 'Angle grinder, 125 mm', category: 'grinder', vibration_ms2: 5 },
];

/** No screen adds a tool, and work with a tool of unknown magnitude gives no exposure: so a company begins with these. */
export function addCommonTools(reach: Reach) {
  for (const tool of commonTools) toolsOf(reach).add({ ...tool, is_key_tool: true });
}

export const wearableSessions = kind<Session>('wearable-sessions');
export const wearableMappings = kind<WearableMapping>('wearable-mappings');
/** Lets a phone that a whole crew shares report without anybody's sign-in. */
export const ingestKeys = kind<{ company_id: string; key: string }>('ingest-keys');
