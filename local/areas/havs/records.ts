import type { ToolSource, WearableMapping, WearableSession } from '../../../src/havs/records.ts';
import { kind } from '../../store.ts';

export interface Tool {
  name: string;
  category: string;
  vibration_ms2: number | null;
  is_key_tool: boolean;
  /** The sites on which it may be used. */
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
export const wearableSessions = kind<Session>('wearable-sessions');
export const wearableMappings = kind<WearableMapping>('wearable-mappings');
/** Lets a phone that a whole crew shares report without anybody's sign-in. */
export const ingestKeys = kind<{ company_id: string; key: string }>('ingest-keys');
