import { html, render } from 'lit-html';
import { settings } from '../../runtime/settings.ts';
import { safeArray } from '../../runtime/text.ts';
import { byId, write } from '../../ui/by-id.ts';
import { closeWhenPressedBeside, openDialog, tell } from '../../ui/dialogs.ts';
import { videoPlayer } from '../../ui/video-player.ts';
import { ownRecord } from '../own-record.ts';
import { occupationOfCandidate } from './candidate.ts';
import type { RevisionMaterial } from './revision-texts.ts';
import {
  calculateStudyTime,
  getAIRecommendation,
  HIGH_PRIORITY_TOPICS,
  percentStudied,
  revisionIntro,
  type TopicKey,
  TOPICS,
  topicsFor,
} from './topics.ts';

const videoProgress = ownRecord<{ studied: string[] }>('videoProgress');
const studiedTopics = () => safeArray<string>(videoProgress.read().studied);
// Asked for at once and apart, so that the first tab does not wait for them.
const texts = import('./revision-texts.ts').catch(() => undefined);

function updateStudyProgress() {
  const studied = studiedTopics();
  byId<HTMLProgressElement>('studyProgressBar').value = percentStudied(studied);
  write('studyProgress', `${percentStudied(studied)}% Ready`);
  write('aiRecommendation', getAIRecommendation(occupationOfCandidate(), studied));
  for (const key of Object.keys(TOPICS)) byId(`topic-${key}`).classList.toggle('studied', studied.includes(key));
}

export function loadRevisionTopics() {
  const occupation = occupationOfCandidate();
  write('estimatedTime', `${calculateStudyTime(occupation)} minutes`);
  write('revisionIntro', revisionIntro(occupation));
  topicsFor(occupation).forEach((key, position) => {
    const card = byId(`topic-${key}`);
    card.classList.toggle('high', position < HIGH_PRIORITY_TOPICS);
    card.style.animationDelay = `${position * 0.05}s`;
    byId('revisionGrid').append(card);
  });
  updateStudyProgress();
}

async function trackVideoProgress(key: TopicKey) {
  const isKept = videoProgress.write({ studied: [...new Set([...studiedTopics(), key])] });
  updateStudyProgress();
  if (!isKept) await tell('This device is full, and could not keep your progress.');
}

/** Sentence by sentence: some devices fall silent in the middle of a long text. */
function readAloud(title: string, { opening, sections }: RevisionMaterial) {
  if (!window.speechSynthesis) return;
  speechSynthesis.cancel();
  for (const text of [`${title}. ${opening}`, ...Object.entries(sections).flat(2)]) {
    speechSynthesis.speak(Object.assign(new SpeechSynthesisUtterance(text), { lang: 'en-GB', rate: 1, pitch: 1 }));
  }
}

function trainingVideo(key: TopicKey) {
  const link = settings.revisionVideos.split(/\s+/).find((entry: string) => entry.startsWith(`${key}=`));
  const player = videoPlayer(link?.slice(key.length + 1), TOPICS[key].title);
  return player
    ? html`${player}
        <p class="bv-meta">If the video does not load, check your internet connection or try refreshing the page.</p>`
    : html`<p class="bv-meta">There is no video for this topic.</p>`;
}

export async function openRevision(key: TopicKey) {
  const material = (await texts)?.REVISION_MATERIAL[key];
  if (!material) return tell('Revision material not available for this topic.');
  const { title } = TOPICS[key];
  const isStudied = await openDialog<boolean>((dialog, finish) => {
    const close = () => finish(null);
    dialog.classList.add('large', 'safetyTest');
    dialog.setAttribute('aria-label', title);
    closeWhenPressedBeside(dialog, close);
    render(
      html`<div>
          <div class="topicHead">
            <h2>${material.emoji} ${title}</h2>
            <button class="bv-btn ghost" aria-label="Close this topic" @click=${close}>×</button>
          </div>
          <p><button class="bv-btn small" @click=${() => readAloud(title, material)}>Read Aloud</button></p>
          <section>
            <h3>Training Video</h3>
            ${trainingVideo(key)}
          </section>
          <div class="bv-prose">
            <p>${material.opening}</p>
            ${Object.entries(material.sections).map(
              ([heading, points]) =>
                html`<h3>${heading}</h3>
                  <ul>
                    ${points.map((point) => html`<li>${point}</li>`)}
                  </ul>`,
            )}
          </div>
        </div>
        <div class="bv-dialogButtons">
          <button class="bv-btn" @click=${close}>Close</button>
          <button class="bv-btn primary" @click=${() => finish(true)}>Mark as Studied</button>
        </div>`,
      dialog,
    );
  });
  window.speechSynthesis?.cancel();
  if (isStudied) await trackVideoProgress(key);
  else scrollTo({ top: 0, behavior: 'smooth' });
}
