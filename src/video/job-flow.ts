import { asText } from '../runtime/text.ts';
import { type AssetIds, assetKinds, buildConfig, buildPrompt, destinationOf, type VideoOrder } from './records.ts';
import type { VideoService } from './requests.ts';

/**
 * One video, from the order to the file in the drive. Videos cost money: once cancelled, a job sends nothing more and
 * says nothing more, whichever reply it was waiting for.
 */

export type JobState =
  | { is: 'idle' | 'error'; detail: string }
  | { is: 'working'; detail: string; stage: Stage }
  | { is: 'done'; detail: string; path: string };

export const stages = ['preparing', 'rendering', 'saving'] as const;
type Stage = (typeof stages)[number];

export interface JobWatcher {
  show(state: JobState): void;
  /** The job goes on without that logo or background. */
  missed(what: string): void;
  assetsChanged(): void;
  jobsChanged(): void;
}

const pollTime = 5000;

const failure = (error: unknown, otherwise = ''): JobState => ({
  is: 'error',
  detail: (error && typeof error === 'object' ? JSON.stringify(error) : asText(error)).slice(0, 180) || otherwise,
});

const success = (path = '(unknown)'): JobState => ({ is: 'done', detail: 'Saved to Kestrelbox', path });

export async function createJob(order: VideoOrder, service: VideoService, watcher: JobWatcher, cancel: AbortSignal) {
  const report = (stage: Stage, detail: string) => watcher.show({ is: 'working', stage, detail });

  /** Every wait of the job goes through here. */
  async function unlessCancelled<T>(waiting: Promise<T>) {
    const result = await waiting;
    cancel.throwIfAborted();
    return result;
  }

  async function upload(what: string, send: () => Promise<string | undefined>) {
    report('preparing', `Uploading ${what}…`);
    const id = await unlessCancelled(send());
    if (!id) watcher.missed(what);
    return id;
  }

  async function gatherAssets() {
    const { company_id, logo_path } = order.company;
    const assets: AssetIds = {};
    if (order.settings.use_company_logo && logo_path && company_id) {
      assets.logo = await upload('logo', () => service.uploadCompanyLogo(company_id));
    }
    for (const kind of assetKinds) {
      const { picked, file } = order.backgrounds[kind];
      assets[kind] = file ? await upload(`background ${kind}`, () => service.uploadAsset(file, kind)) : picked;
      if (file) watcher.assetsChanged();
    }
    return assets;
  }

  function start(assets: AssetIds) {
    cancel.throwIfAborted();
    const [prompt, config] = [buildPrompt(order, assets), buildConfig(order.settings, assets)];
    // Cancelled too late or answered in vain, the job may exist all the same: the list shows it before it is ordered again.
    return service.start({ prompt, config, auto_save: true, save: destinationOf(order) }).finally(watcher.jobsChanged);
  }

  /** How the job ended, or nothing while it runs. */
  async function tick(video_id: string, job_id: string | null): Promise<JobState | undefined> {
    const record = job_id ? await unlessCancelled(service.job(job_id)) : null;
    const job = record?.ok ? record.job : undefined;
    if (asText(job?.status)) report('rendering', `Status: ${asText(job?.status)}`);
    if (job?.error) return failure(job.error);
    if (job?.saved?.path) return success(job.saved.path);

    const reply = await unlessCancelled(service.status(video_id));
    if (!reply?.ok) return void report('rendering', 'Rendering…');
    const video = reply.heygen?.data ?? reply.heygen ?? {};
    const status = asText(video.status || video.state).toLowerCase();
    if (status) report('rendering', `Status: ${status}`);
    if (!video.video_url) return undefined;

    report('saving', 'Saving to Kestrelbox…');
    const saving = await unlessCancelled(service.save({ video_id, ...destinationOf(order), job_id }));
    return saving?.ok ? success(saving.saved?.path || undefined) : failure(saving?.error, 'Save failed');
  }

  async function run(): Promise<JobState> {
    report('preparing', 'Creating job…');
    await unlessCancelled(service.saveDefaults(order.settings));
    const started = await unlessCancelled(start(await gatherAssets()));
    if (!started?.ok || !started.video_id) return failure(started?.error, 'Failed to create job');

    const jobId = asText(started.callback_id) || null;
    report('rendering', jobId ? `Rendering… (job ${jobId})` : 'Rendering…');
    for (;;) {
      const askedAt = Date.now();
      const end = await tick(started.video_id, jobId);
      if (end) return end;
      // A tick that came due during a slow reply is skipped.
      const untilNext = pollTime - (Math.max(0, Date.now() - askedAt) % pollTime);
      await unlessCancelled(new Promise((resolve) => setTimeout(resolve, untilNext)));
    }
  }

  const end = await run().catch((error: Error) => failure(error.message, 'Failed to create job'));
  if (cancel.aborted) return;
  watcher.show(end);
  if (end.is === 'done') watcher.jobsChanged();
}
