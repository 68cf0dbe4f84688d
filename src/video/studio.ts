import { html, render } from 'lit-html';
import { sessionKeys } from '../runtime/session.ts';
import { readStored, removeStored, writeStored } from '../runtime/stored.ts';
import { whileBusy } from '../ui/busy.ts';
import { byId, input, write } from '../ui/by-id.ts';
import { tell } from '../ui/dialogs.ts';
import { markInvalid } from '../ui/field-error.ts';
import { showBadge } from '../ui/message-line.ts';
import { holdPageWhile, isUsed, noteUsed } from '../ui/unsent.ts';
import { createJob, type JobState, type JobWatcher, stages } from './job-flow.ts';
import { refreshJobs } from './recent-jobs.ts';
import { videoService } from './requests.ts';
import { areDefaultsRead, loadAssets, loadCompany, loadDefaults, loadLists, readOrder, readSettings } from './setup.ts';

/** The page on which a script becomes a video in the company's drive. */

const refreshTime = 15_000;
const button = byId<HTMLButtonElement>;
const script = input('script');

const indicators = {
  idle: ['Idle', 'warn'],
  working: ['Working…', 'warn'],
  done: ['Saved', 'good'],
  error: ['Error', 'bad'],
} as const;

function setJob(state: JobState) {
  const [label, tone] = indicators[state.is];
  showBadge('jobLabel', label, tone);
  write('jobDetail', state.detail);
  const isWorking = state.is === 'working';
  byId<HTMLProgressElement>('jobProgress').value = isWorking
    ? (stages.indexOf(state.stage) + 1) / (stages.length + 1)
    : Number(state.is === 'done');
  button('generate').disabled = isWorking;
  button('cancel').disabled = !isWorking;
  byId('result').hidden = state.is !== 'done';
  if (state.is !== 'done') return;
  render(
    html`<span>Saved: <b>${state.path}</b></span
      ><br /><a href="/subcontractor/kestrelbox">Open Kestrelbox to view/download.</a>`,
    byId('result'),
  );
}

const watcher: Omit<JobWatcher, 'show'> = {
  missed(what) {
    byId('missed').append(`The ${what} could not be uploaded, so the video is made without it. `);
    byId('missed').hidden = false;
  },
  assetsChanged: () => void loadAssets(),
  jobsChanged: () => void refreshJobs(),
};

let running: AbortController | undefined;

function generate() {
  const order = readOrder();
  if (!order.script.trim()) return markInvalid(script, 'Please paste a script first.');
  Object.assign(byId('missed'), { hidden: true, textContent: '' });
  running = new AbortController();
  const service = areDefaultsRead() ? videoService : { ...videoService, saveDefaults: async () => null };
  const show = (state: JobState) => {
    if (state.is === 'working' && state.stage === 'rendering') noteUsed('video', order.script);
    setJob(state);
  };
  void createJob(order, service, { ...watcher, show }, running.signal);
}

function cancel() {
  running?.abort();
  setJob({ is: 'idle', detail: 'Cancelled' });
}

async function saveDefaults() {
  const reply = areDefaultsRead() ? await videoService.saveDefaults(readSettings()) : null;
  void tell(reply?.ok ? 'Defaults saved.' : 'Could not save defaults.');
}

/** Not every phone asks before a page is left. The script is there again when its writer comes back. */
function keepScriptInTab() {
  const key = `bv_video_script:${readStored(sessionKeys.id)}`;
  script.value ||= readStored(key, 'sessionStorage');
  removeStored(key, 'sessionStorage');
  addEventListener('pagehide', () => script.value && writeStored(key, script.value, 'sessionStorage'));
}

async function init() {
  keepScriptInTab();
  holdPageWhile(() => !isUsed('video', script.value));
  const onPress = (id: string, run: () => unknown) => byId(id).addEventListener('click', run);
  onPress('generate', generate);
  onPress('cancel', cancel);
  onPress('saveDefaults', () => whileBusy(button('saveDefaults'), 'Saving…', saveDefaults));
  onPress('reloadLists', () => whileBusy(button('reloadLists'), 'Reloading…', loadLists));
  onPress('refreshJobs', () => refreshJobs({ isSilent: false }));

  await loadCompany();
  await loadLists();
  await loadDefaults();
  // Pressed any sooner, both would write an empty form over the company's defaults.
  button('generate').disabled = button('saveDefaults').disabled = false;
  await loadAssets();
  await refreshJobs();
  setInterval(() => void refreshJobs(), refreshTime);
  if (!running) setJob({ is: 'idle', detail: 'Ready' });
}

void init();
