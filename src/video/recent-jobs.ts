import { html, render } from 'lit-html';
import { newestWins } from '../runtime/request.ts';
import { readStored, writeStored } from '../runtime/stored.ts';
import { parseJson } from '../runtime/text.ts';
import { byId } from '../ui/by-id.ts';
import { emptyList, failedLoad, loadingList } from '../ui/list-card.ts';
import { newsOf, type VideoJob } from './records.ts';
import { ownJobs } from './requests.ts';

const seenKey = 'bv_seen_heygen_jobs';
const mostShown = 12;
const list = byId('jobs');
const startRequest = newestWins();
let areKnown = false;

const fmtJobLine = ({ title, status, saved }: VideoJob) =>
  html`<li>
    <div>
      <b>${title || '(untitled)'}</b
      ><span class="bv-meta">Status: ${status || 'unknown'}${saved?.path ? ` · Saved: ${saved.path}` : ''}</span>
    </div>
  </li>`;

const show = (jobs: readonly VideoJob[]) =>
  render(
    jobs.length > 0
      ? html`<ul class="bv-list">
          ${jobs.slice(0, mostShown).map(fmtJobLine)}
        </ul>`
      : emptyList('No jobs yet.'),
    list,
  );

export async function refreshJobs({ isSilent = true } = {}) {
  const isNewest = startRequest();
  const reply = await ownJobs(isSilent);
  if (!isNewest()) return;
  if (reply?.ok && Array.isArray(reply.jobs)) {
    areKnown = true;
    show(reply.jobs);
    announce(reply.jobs);
  } else if (!isSilent || !areKnown) {
    render(
      failedLoad('Could not load jobs.', () => refreshJobs({ isSilent: false })),
      list,
    );
  }
}

/** Without a memory the same video would be announced at every refresh, so then none is. */
function announce(jobs: readonly VideoJob[]) {
  const remembered = seenJobs();
  if (!remembered) return;
  const { fresh, seen } = newsOf(jobs, remembered);
  if (!fresh || !writeStored(seenKey, JSON.stringify(seen))) return;
  Object.assign(byId('announcement'), { hidden: false, textContent: `New AI video ready: ${fresh.title || 'Video'}` });
}

function seenJobs() {
  const ids = parseJson(readStored(seenKey) || '[]');
  return Array.isArray(ids) ? ids.map(String) : undefined;
}

render(loadingList(), list);
