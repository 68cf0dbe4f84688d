/*
 * Describes each site tool as data: the request it makes, the extra fields it sends, its wording,
 * and a function that turns the reply into a message. The tools hold no state and send nothing
 * themselves; whoever runs one merges its fields with the site's place and acts on the result. A
 * result may also name a file to download, and one that is undefined counts as failure.
 */
import { asText, safeArray, safeNumber } from '../runtime/text.ts';
import type { ToastOptions } from '../ui/toast.ts';
import { nameOfPath } from './records.ts';

/** The tools whose work the backend does on a whole site, and how each one's answer is told. */

export interface ToolResult {
  text: string;
  tone?: ToastOptions['tone'];
  /** The storage path of the file that the tool was run for. */
  made?: string;
  /** The storage path of its report, which nobody misses. */
  report?: string;
}

export interface SiteTool {
  request: string;
  /**
   * Gets the folder in the browser's box, for a tool that works from there; the others ignore it.
   */
  sends?: (currentFolder: string) => object;
  /** Why it needs a site. */
  reason: string;
  progress: string;
  failed: string;
  /** Where they are not the usual words. */
  unanswered?: string;
  denied?: string;
  /**
   * Set where the listing has to be read again after a success.
   */
  changesFiles?: boolean;
  /** Nothing, when the reply is no success after all. */
  result: (reply: Record<string, unknown>) => ToolResult | undefined;
}

export const organiseToISO: SiteTool = {
  request: 'organize-iso',
  sends: (folder) => ({ source_relative_folder: folder, dry_run: false }),
  reason: 'ISO is site-based',
  progress: 'Organising into ISO folders…',
  failed: 'X Organise failed',
  denied: 'Access denied. Make sure you’re inside the site folder.',
  changesFiles: true,
  result(reply) {
    const [moved, failed, unknown] = [reply.moved, reply.failed, reply.unknown_count].map((count) => safeNumber(count));
    // Files of unknown kind do not make it an error: moved 12, failed 0, unknown 3 is still told
    // as good, while a single failure turns the tone bad.
    return failed
      ? { text: `X Organised with errors (moved ${moved}, failed ${failed}, unknown ${unknown})`, tone: 'bad' }
      : { text: `OK Organised (moved ${moved}, unknown ${unknown})`, tone: 'good' };
  },
};

export const isoAudit: SiteTool = {
  request: 'iso-audit',
  reason: 'ISO is site-based',
  progress: 'Running ISO audit…',
  failed: 'X ISO audit failed',
  result({ missing }) {
    const { length } = safeArray(missing);
    return length
      ? { text: `ISO audit: ${length} key folders empty (upload to clear)`, tone: 'warn' }
      : { text: 'OK ISO audit: nothing missing in key folders', tone: 'good' };
  },
};

export const aiAudit: SiteTool = {
  request: 'ai-audit',
  // With apply set, misfiled items are moved and not just reported, hence changesFiles below.
  sends: () => ({ apply: true, max_files: 5000 }),
  reason: 'audit is site-based',
  progress: 'Running AI audit (auto-fix)…',
  failed: 'X AI audit failed',
  changesFiles: true,
  result(reply) {
    // These three are lists in the reply, unlike the plain counts of organiseToISO, so their
    // lengths are taken.
    const [moved, planned, errors] = [reply.moved, reply.planned, reply.errors].map((list) => safeArray(list).length);
    const report = asText(reply.report_path);
    // Errors come before the praise: 3 moved of 5 planned with 2 errors reads "moved 3/5 with 2
    // errors". The report goes along in both cases.
    if (errors) return { text: `AI audit: moved ${moved}/${planned} with ${errors} errors`, tone: 'warn', report };
    const text = `OK AI audit: moved ${moved} misfiled ${moved === 1 ? 'item' : 'items'}`;
    // A run that moved nothing gets no tone, since it is neither a gain nor a problem.
    return { text, tone: moved ? 'good' : undefined, report };
  },
};

export const trainingExpiry: SiteTool = {
  request: 'training-expiry',
  // The success message in result names the same 60 days, so the two must be changed together.
  sends: () => ({ within_days: 60 }),
  reason: 'training is site-based',
  progress: 'Checking training expiry…',
  failed: 'X Training expiry check failed',
  unanswered: 'X Training expiry failed',
  result(reply) {
    const counts = [reply.expired_count, reply.expiring_count, reply.unknown_count];
    const [expired, expiring, unknown] = counts.map((count) => safeNumber(count));
    // The worst finding decides the tone: with 2 expired and 5 expiring the message is bad and
    // mentions both. Only when nothing has expired can it become a warning.
    if (expired)
      return { text: `X Training expired: ${expired} (expiring ${expiring}, unknown ${unknown})`, tone: 'bad' };
    if (expiring) return { text: `Training expiring soon: ${expiring} (unknown ${unknown})`, tone: 'warn' };
    return { text: `OK No training expiring in 60 days (unknown ${unknown})`, tone: 'good' };
  },
};

export const generateHandoverPack: SiteTool = {
  request: 'create-handover-pack',
  sends: () => ({ pack_name: 'Handover_Pack' }),
  reason: 'handover pack is site-based',
  progress: 'Generating handover pack…',
  failed: 'X Handover pack failed',
  changesFiles: true,
  result({ zip_path }) {
    const made = asText(zip_path);
    const text = `OK Handover pack created: ${nameOfPath(made) || 'handover.zip'}`;
    // Without a path there is no pack to download, so the reply counts as failed even though the
    // request went through.
    return made ? { text, tone: 'good', made } : undefined;
  },
};
