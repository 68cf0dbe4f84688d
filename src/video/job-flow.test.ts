import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createJob, type JobState } from './job-flow.ts';
import { choicesIn, newsOf, normalizeHex, type VideoOrder } from './records.ts';
import type { VideoService } from './requests.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const order: VideoOrder = {
  company: { company_id: 'ACME', company_name: 'Acme', logo_path: '/logo.png' },
  type: 'training',
  title: ' ',
  script: ' Mind the gap.\n',
  settings: {
    avatar_id: 'a1',
    voice_id: null,
    language: 'pl',
    brand_primary: '',
    brand_secondary: '#000',
    use_company_logo: true,
  },
  backgrounds: { image: { picked: 'old', file: new File(['x'], 'yard.png') }, video: { picked: 'film' } },
};

const replies = {
  saveDefaults: { ok: true },
  uploadCompanyLogo: 'logo',
  uploadAsset: 'new',
  start: { ok: true, video_id: 'v1', callback_id: 'j1' },
  job: { ok: true, job: { status: 'processing' } },
  status: { ok: true, heygen: { data: { status: 'COMPLETED', video_url: 'https://video.example/v1' } } },
  save: { ok: true, saved: { path: 'ACME/v1.mp4' } },
};
type Step = keyof typeof replies;
const steps = Object.keys(replies) as Step[];

function begin(instead: Partial<Record<Step, unknown>> = {}) {
  const sent: [Step, unknown][] = [];
  const answer = (step: Step) => async (request: unknown) => {
    sent.push([step, request]);
    return { ...replies, ...instead }[step];
  };
  const service = Object.fromEntries(steps.map((step) => [step, answer(step)])) as unknown as VideoService;
  const shown: JobState[] = [];
  const watcher = {
    show: (state: JobState) => shown.push(state),
    missed: vi.fn(),
    assetsChanged() {},
    jobsChanged() {},
  };
  const cancelling = new AbortController();
  void createJob(order, service, watcher, cancelling.signal);
  return {
    shown,
    watcher,
    cancelling,
    asked: () => sent.map(([step]) => step),
    sentTo: (step: Step) => new Map(sent).get(step),
  };
}

test('a job says what was chosen, and is saved once', async () => {
  const { asked, sentTo, shown } = begin();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(asked()).toEqual(steps);
  const save = {
    company_id: 'ACME',
    title: 'training video',
    relative_folder: 'General/AI Videos/training',
    doc_type: 'forms',
  };
  expect(sentTo('start')).toEqual({
    prompt: [
      'Create a professional training video for Brontavel.',
      'Company: Acme.',
      'Language/locale: pl.',
      'Brand colours: primary n/a, secondary #000.',
      'Prefer avatar_id: a1.',
      'Include the company logo asset_id: logo.',
      'Use background image asset_id: new.',
      'Use background video asset_id: film.',
      'Script follows. Keep pacing clear and structured with headings.',
      '---',
      ' Mind the gap.\n',
    ].join('\n'),
    config: {
      avatar_id: 'a1',
      avatarId: 'a1',
      language: 'pl',
      locale: 'pl',
      brand_secondary: '#000',
      files: [{ asset_id: 'logo' }, { asset_id: 'new' }, { asset_id: 'film' }],
    },
    auto_save: true,
    save,
  });
  expect(sentTo('save')).toEqual({ ...save, video_id: 'v1', job_id: 'j1' });
  expect(shown.at(-1)).toMatchObject({ is: 'done', path: 'ACME/v1.mp4' });
});

test.each(steps)('cancelled while waiting for %s, it sends and shows nothing more', async (step) => {
  const reply = Promise.withResolvers();
  const { asked, shown, cancelling } = begin({ [step]: reply.promise });
  await vi.advanceTimersByTimeAsync(0);
  const shownBefore = [...shown];
  cancelling.abort();
  reply.resolve(replies[step]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(asked()).toEqual(steps.slice(0, steps.indexOf(step) + 1));
  expect(shown).toEqual(shownBefore);
});

test('it asks every five seconds, through failures, until it is cancelled', async () => {
  const { asked, shown, cancelling } = begin({ job: null, status: null });
  await vi.advanceTimersByTimeAsync(11_000);
  expect(shown.at(-1)?.detail).toBe('Rendering…');
  cancelling.abort();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(asked().filter((step) => step === 'status')).toHaveLength(3);
});

test('no tick starts while one waits', async () => {
  const { asked } = begin({ status: new Promise(() => {}) });
  await vi.advanceTimersByTimeAsync(60_000);
  expect(asked().slice(-3)).toEqual(['start', 'job', 'status']);
});

test.each<[Step, unknown, Partial<JobState>]>([
  ['start', null, { is: 'error', detail: 'Failed to create job' }],
  ['start', { ok: false, error: 'x'.repeat(300) }, { is: 'error', detail: 'x'.repeat(180) }],
  ['job', { ok: true, job: { error: 'No credit' } }, { is: 'error', detail: 'No credit' }],
  ['job', { ok: true, job: { saved: { path: 'there' } } }, { is: 'done', path: 'there' }],
  ['save', null, { is: 'error', detail: 'Save failed' }],
])('%s answered with %j ends the job', async (step, reply, end) => {
  const { asked, shown } = begin({ [step]: reply });
  await vi.advanceTimersByTimeAsync(60_000);
  expect(asked()).toEqual(steps.slice(0, steps.indexOf(step) + 1));
  expect(shown.at(-1)).toMatchObject(end);
});

test('a background that could not be uploaded is told, and not replaced by the picked one', async () => {
  const { sentTo, watcher } = begin({ uploadAsset: undefined });
  await vi.advanceTimersByTimeAsync(0);
  expect(sentTo('start')).toMatchObject({ config: { files: [{ asset_id: 'logo' }, { asset_id: 'film' }] } });
  expect(watcher.missed).toHaveBeenCalledWith('background image');
});

const voices = [{ id: ' v1 ', display_name: 'Ada', language: 'en' }, { name: 'No id' }, null];

test.each([{ heygen: { data: voices } }, { heygen: { data: { items: voices } } }, { voices }])(
  'a list is found in %j',
  (reply) => expect(choicesIn('voices', reply)).toEqual([{ value: 'v1', label: 'Ada (en)' }]),
);

test('only six bare digits get a hash', () => {
  expect([' ff7a00 ', '#fff', 'orange', ''].map(normalizeHex)).toEqual(['#ff7a00', '#fff', 'orange', '']);
});

test('a saved job is news once, and the last 200 are remembered', () => {
  const saved = { path: 'p' };
  const jobs = [{ job_id: 1 }, { saved }, { job_id: 5, saved }, { job_id: 900, title: 'New', saved }];
  const { fresh, seen } = newsOf(
    jobs,
    Array.from({ length: 200 }, (_, id) => String(id)),
  );
  expect([fresh?.title, seen.length, seen[0], seen.at(-1)]).toEqual(['New', 200, '1', '900']);
  expect(newsOf(jobs, seen).fresh).toBeUndefined();
});
