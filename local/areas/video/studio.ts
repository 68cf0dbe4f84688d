import { readFileSync } from 'node:fs';
import { asRecord, asText, safeArray } from '../../../src/runtime/text.ts';
import { assetKinds } from '../../../src/video/records.ts';
import { area, type AskedByUser, fileAnswer, forStaff, found, refuse } from '../../area.ts';
import type { Saved } from '../../store.ts';
import { fileDocument, strictSegments } from '../drive/records.ts';
import { type Job, videoAssets, videoDefaults, videoJobs } from './records.ts';

/** Stands in for the avatar-video service: a job waits, renders and ends in a short film that says what it is. */

const film = () => readFileSync(new URL('./stand-in.webm', import.meta.url));
const [queueTime, renderTime] = [2000, 9000];

const lists = {
  voices: [
    { voice_id: 'voice-amelia', name: 'Amelia', language: 'English' },
    { voice_id: 'voice-owen', name: 'Owen', language: 'English' },
    { voice_id: 'voice-zofia', name: 'Zofia', language: 'Polish' },
  ],
  avatars: [
    { avatar_id: 'avatar-manager', avatar_name: 'Site manager in hi-vis' },
    { avatar_id: 'avatar-trainer', avatar_name: 'Trainer in the cabin' },
  ],
  languages: [
    { code: 'en-GB', name: 'English (UK)' },
    { code: 'pl-PL', name: 'Polish' },
    { code: 'ro-RO', name: 'Romanian' },
  ],
};
const listed = (name: keyof typeof lists) => forStaff(() => ({ ok: true, heygen: { data: { [name]: lists[name] } } }));

function statusOf({ started_at }: Job) {
  const age = Date.now() - started_at;
  return age < queueTime ? 'pending' : age < renderTime ? 'processing' : 'completed';
}

/** The job and the studio may both ask for this. There is one file all the same. */
function save(asked: AskedByUser, job: Saved<Job>) {
  if (job.saved) return job;
  const path = fileDocument(asked, { folder: job.folder, name: `${job.title}.webm`, content: film() });
  return videoJobs(asked).change(job.id, { saved: { path } })!;
}

/** The stand-in has no clock of its own: a finished video is stored when somebody next looks. */
function report(asked: AskedByUser, job: Saved<Job>) {
  const status = statusOf(job);
  const { id, title, saved } = job.auto_save && status === 'completed' ? save(asked, job) : job;
  return { job_id: String(id), title, status, saved };
}

const videoNamed = (asked: AskedByUser, id: unknown) =>
  found(videoJobs(asked).get(asText(id).replace('video-', '')), 'Video');

function start(asked: AskedByUser) {
  const { body, user } = asked;
  if (!asText(body.prompt)) throw refuse(400, 'The prompt is empty');
  for (const file of safeArray(body.config?.files))
    found(videoAssets(asked).get(asText(asRecord(file).asset_id)), 'Asset');
  const { id } = videoJobs(asked).add({
    user_id: user.id,
    title: asText(body.save?.title) || 'Video',
    folder: strictSegments(body.save?.relative_folder).join('/'),
    prompt: String(body.prompt),
    auto_save: body.auto_save === true,
    started_at: Date.now(),
  });
  return { ok: true, video_id: `video-${id}`, callback_id: String(id) };
}

function videoStatus(asked: AskedByUser) {
  const job = videoNamed(asked, asked.query.get('video_id'));
  const status = statusOf(job);
  const video_url = status === 'completed' ? new URL(`/api/heygen/videos/${job.id}`, asked.request.url) : undefined;
  return { ok: true, heygen: { data: { status, video_url } } };
}

async function uploadAsset(asked: AskedByUser) {
  const { file } = asked.body;
  const kind = assetKinds.find((name) => name === asked.body.kind);
  if (!kind || !(file instanceof File) || !file.type.startsWith(`${kind}/`))
    throw refuse(400, 'This is not an image or a video');
  fileDocument(asked, { folder: 'General/AI Videos/Assets', name: file.name, content: await file.bytes() });
  return { ok: true, asset: { asset_id: String(videoAssets(asked).add({ kind, filename: file.name }).id) } };
}

function keepDefaults(asked: AskedByUser) {
  const { body } = asked;
  const defaults = {
    avatar_id: asText(body.avatar_id) || null,
    voice_id: asText(body.voice_id) || null,
    language: asText(body.language) || null,
    brand_primary: asText(body.brand_primary),
    brand_secondary: asText(body.brand_secondary),
    use_company_logo: Boolean(body.use_company_logo),
  };
  const kept = videoDefaults(asked).first({});
  if (kept) videoDefaults(asked).change(kept.id, defaults);
  else videoDefaults(asked).add(defaults);
}

export default area({
  routes: {
    'GET /api/company/ai-video-defaults': forStaff((asked) => ({ ok: true, defaults: videoDefaults(asked).first({}) })),
    'POST /api/company/ai-video-defaults': forStaff(keepDefaults),
    'GET /api/heygen/voices': listed('voices'),
    'GET /api/heygen/avatars': listed('avatars'),
    'GET /api/heygen/languages': listed('languages'),
    'GET /api/heygen/assets': forStaff((asked) => ({
      ok: true,
      assets: videoAssets(asked)
        .all(({ kind }) => kind === asked.query.get('kind'))
        .reverse()
        .map(({ id, filename }) => ({ asset_id: String(id), filename })),
    })),
    'POST /api/heygen/assets/upload': forStaff(uploadAsset),
    'POST /api/heygen/upload-company-logo': forStaff((asked) => {
      const logo = { kind: 'logo', filename: 'Company logo' } as const;
      return { ok: true, asset_id: String((videoAssets(asked).first(logo) ?? videoAssets(asked).add(logo)).id) };
    }),
    'POST /api/heygen/video-agent': forStaff(start),
    'GET /api/heygen/status': forStaff(videoStatus),
    'GET /api/heygen/videos/:id': forStaff((asked) =>
      fileAnswer(film(), 'video/webm', `${videoNamed(asked, asked.params.id).title}.webm`),
    ),
    'POST /api/heygen/save': forStaff((asked) => {
      const job = videoNamed(asked, asked.body.video_id);
      if (statusOf(job) !== 'completed') throw refuse(409, 'The video is not ready yet');
      return { ok: true, saved: save(asked, job).saved };
    }),
    'GET /api/heygen/jobs': forStaff((asked) => ({
      ok: true,
      jobs: videoJobs(asked)
        .all(asked.query.has('mine') ? { user_id: asked.user.id } : {})
        .reverse()
        .map((job) => report(asked, job)),
    })),
    'GET /api/heygen/jobs/:id': forStaff((asked) => ({
      ok: true,
      job: report(asked, found(videoJobs(asked).get(asked.params.id!), 'Job')),
    })),
  },
  seed(demo) {
    const job = { title: 'Visitor induction', folder: 'General/AI Videos/induction', prompt: '', auto_save: true };
    videoJobs(demo).add({ ...job, user_id: demo.person('subcontractor').id, started_at: Date.parse(demo.inDays(-2)) });
  },
});
