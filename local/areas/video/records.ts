import type { AiVideoDefaults, AssetKind } from '../../../src/video/records.ts';
import { kind } from '../../store.ts';

export interface Job {
  user_id: number;
  title: string;
  folder: string;
  prompt: string;
  auto_save: boolean;
  /** Milliseconds since the epoch. The job's state follows from its age. */
  started_at: number;
  saved?: { path: string };
}

export const videoJobs = kind<Job>('video_jobs');
export const videoAssets = kind<{ kind: AssetKind | 'logo'; filename: string }>('video_assets');
export const videoDefaults = kind<AiVideoDefaults>('video_defaults');
