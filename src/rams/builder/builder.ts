import { html, nothing, render } from 'lit-html';
import { storageDownloadUrl } from '../../drive/requests.ts';
import { companyIdOf, signedInUser, wasUnanswered } from '../../runtime/me.ts';
import { reasonOf } from '../../runtime/request.ts';
import { sessionKeys } from '../../runtime/session.ts';
import { readStored } from '../../runtime/stored.ts';
import { asRecord, firstText, safeArray } from '../../runtime/text.ts';
import { wireActions } from '../../ui/actions.ts';
import { byId, input } from '../../ui/by-id.ts';
import { markInvalid } from '../../ui/field-error.ts';
import { openFile } from '../../ui/files.ts';
import { currentSite, nameSite, siteMeant } from '../../ui/hub-site.ts';
import { failedLoad } from '../../ui/list-card.ts';
import { offerSites } from '../../ui/site-chooser.ts';
import { holdPageWhile, isUsed, noteUsed } from '../../ui/unsent.ts';
import { type AreaPhotoSuggestions, type PackSite, parseHazards, parseSequence, tradeTypes } from '../records.ts';
import {
  analyzePhoto,
  companyLists,
  type ListedSite,
  type RamsPackReply,
  requestPack,
  uploadRams,
} from '../requests.ts';
import { drawingPicker } from './drawings.ts';
import { getSelectedOperativeUids, renderOperatives, toggleAllOperatives } from './operatives.ts';

/** The page on which a foreman puts together a RAMS and its toolbox talk for one site. */

const sitePicker = byId<HTMLSelectElement>('site');

let companyId = '';
/** Nothing is generated before it is there. */
let portal: Awaited<ReturnType<typeof companyLists>> | undefined;

const statusLine = (line: HTMLElement) => (text: string, tone?: 'good' | 'bad') => {
  line.textContent = text || '—';
  line.className = `status ${tone ?? ''}`;
};
const setMsg = statusLine(byId('msg'));
const setPhotoMsg = statusLine(byId('photoMsg'));

const codeOf = ({ site_id, job_no }: ListedSite) => firstText(site_id, job_no);

const chosenSite = (): PackSite => ({
  company_id: companyId,
  site_id: sitePicker.value,
  site_name: portal?.sites[sitePicker.selectedIndex]?.site_name ?? '',
});

const drawings = drawingPicker(chosenSite, setMsg);

async function loadPortalContext() {
  if (!readStored(sessionKeys.token)) return setMsg('Please log in first (missing token). Open /login.', 'bad');
  setMsg('Loading portal context…');
  render(nothing, byId('operatives'));
  const me = await signedInUser();
  if (!me && wasUnanswered()) return offerToLoadAgain('No answer came. Check your signal and try again.');
  if (!me?.ok && !asRecord(me).success)
    return setMsg('Session expired or not linked to a company. Go to /choose-company.', 'bad');
  input('company').value = companyId = companyIdOf(me);
  if (!companyId) return setMsg('No company linked. Go to /choose-company.', 'bad');

  try {
    portal = await companyLists(companyId);
  } catch (error) {
    return offerToLoadAgain(reasonOf(error));
  }
  if (portal.sites.length === 0) {
    offerSites(sitePicker, [], { none: 'No sites found for company' });
    return setMsg('No sites found. Create a site in the portal first.', 'bad');
  }
  offerSites(sitePicker, portal.sites, { value: codeOf, label: (site) => `${codeOf(site)} — ${site.site_name ?? ''}` });
  sitePicker.selectedIndex = siteToBeginWith(portal.sites);
  onSiteChange();
}

/** None when the hub works on a site that the list lacks: the first one would get a RAMS that is meant for another. */
const siteToBeginWith = (sites: readonly ListedSite[]) => (currentSite() ? sites.indexOf(siteMeant(sites)!) : 0);

/** After "Back" or a reload the browser writes the texts back, but no site: the first one would get another's RAMS. */
function keepSiteInAddress() {
  const query = new URLSearchParams(location.search);
  query.set('site_id', sitePicker.value);
  history.replaceState(history.state, '', `?${query}`);
}

const notLoaded = 'The company’s sites and operatives are not loaded.';

function offerToLoadAgain(reason: string) {
  setMsg(notLoaded, 'bad');
  render(failedLoad(reason, loadPortalContext), byId('operatives'));
}

function onSiteChange() {
  if (!portal) return;
  const { site_id, site_name } = chosenSite();
  renderOperatives(portal.users, safeArray(portal.assignmentsBySite[site_id]?.user_uids).map(String));
  input('pilotSite').value = site_name || site_id;
  drawings.resetDrawings();
  setMsg(sitePicker.selectedIndex < 0 ? 'Select a site first.' : 'Ready. Fill the scope and click Generate.');
}

async function analyzeAreaPhoto() {
  const site = chosenSite();
  const photo = input('areaPhoto').files?.[0];
  if (!companyId) return setPhotoMsg('Please log in first.', 'bad');
  if (!site.site_id || !site.site_name) return setPhotoMsg('Select a site first.', 'bad');
  if (!photo) return setPhotoMsg('Choose a photo first.', 'bad');
  setPhotoMsg('Analyzing photo… (10-30s if AI enabled)');
  try {
    const { ai, suggestions } = await analyzePhoto(site, input('tradeType').value, photo);
    if (site.site_id !== sitePicker.value)
      return setPhotoMsg('The site was changed, so the suggestions were not applied.');
    applySuggestions(suggestions ?? {});
    const questions = safeArray(suggestions?.questions).slice(0, 4).join(' · ') || '(none)';
    setPhotoMsg(
      ai ? 'AI suggestions applied. Review and edit as needed.' : `AI not enabled; added questions: ${questions}`,
    );
  } catch (error) {
    setPhotoMsg(reasonOf(error) || 'Photo analysis failed.', 'bad');
  }
}

function applySuggestions({ trade_type, scope, sequence_lines, hazards_lines }: AreaPhotoSuggestions) {
  const suggested = {
    tradeType: tradeTypes.find((trade) => trade === trade_type),
    scope,
    sequence: safeArray(sequence_lines).join('\n'),
    hazards: safeArray(hazards_lines).join('\n'),
  };
  for (const [id, text] of Object.entries(suggested)) if (text) input(id).value = text;
}

const typedTexts = () => ['title', 'scope', 'sequence', 'hazards'].map((id) => input(id).value).join('\n');

async function generatePack() {
  const site = chosenSite();
  if (!companyId) return setMsg('Not logged in / company not loaded.', 'bad');
  if (!portal) return setMsg(notLoaded, 'bad');
  if (!site.site_id) {
    markInvalid(sitePicker);
    return setMsg('Select a site first.', 'bad');
  }
  setMsg('Generating pack… (this can take ~10-30s if AI enabled)');
  const trade_type = input('tradeType').value;
  const texts = typedTexts();
  try {
    const pack = await requestPack({
      ...site,
      title: input('title').value,
      trade_type,
      scope: input('scope').value,
      sequence: parseSequence(input('sequence').value),
      hazards: parseHazards(input('hazards').value, trade_type),
      operative_uids: getSelectedOperativeUids(),
      drawing_paths: drawings.selectedDrawingPaths(),
    });
    noteUsed('rams', texts);
    showPack(pack);
    setMsg('Done. Saved into Kestrelbox.', 'good');
  } catch (error) {
    setMsg(reasonOf(error), 'bad');
  }
}

function showPack({ saved, preview }: RamsPackReply) {
  const link = (path?: string) =>
    path &&
    html`<button type="button" class="link" @click=${() => openFile(storageDownloadUrl(path))}>${path}</button>`;
  const frame = (title: string, markup = '') =>
    html`<iframe class="preview" title=${title} sandbox="" srcdoc=${markup}></iframe>`;
  const output = byId('output');
  render(
    html`<h2>Saved to Kestrelbox</h2>
      <p>
        Nobody has been asked to sign yet: download the RAMS from Kestrelbox, then open the site’s RAMS register and
        choose “Issue RAMS”, “Upload / attach” and “Assign to operatives”.
      </p>
      <p>RAMS: ${link(saved?.rams_html)}</p>
      <p>Toolbox: ${link(saved?.toolbox_html)}</p>
      <h3>Preview (RAMS)</h3>
      <p class="bv-note warn">This is a draft — always review before issuing.</p>
      ${frame('RAMS', preview?.rams_html)}
      <h3>Preview (Toolbox Talk)</h3>
      ${frame('Toolbox talk', preview?.toolbox_html)}`,
    output,
  );
  output.hidden = false;
  output.scrollIntoView();
}

async function upload() {
  const file = input('pilotFile').files?.[0];
  if (!file) return setMsg('Choose a file first.', 'bad');
  setMsg('Uploading...');
  try {
    const [company, site] = [companyId || 'general', input('pilotSite').value || 'general'];
    const { folder } = await uploadRams({ file, company, site, template: input('pilotTemplate').value });
    setMsg(`Done. Output folder: ${folder || '-'}`, 'good');
  } catch (error) {
    setMsg(reasonOf(error) || 'Upload failed.', 'bad');
  }
}

wireActions(byId('bvContent'), {
  selectAll: { run: () => toggleAllOperatives(true) },
  selectNone: { run: () => toggleAllOperatives(false) },
  clearDrawings: { run: drawings.resetDrawings },
  loadDrawings: { run: () => drawings.loadDrawings() },
  analyze: { run: analyzeAreaPhoto, busy: 'Analyzing…' },
  generate: { run: generatePack, busy: 'Generating…' },
  upload: { run: upload, busy: 'Uploading…' },
});
sitePicker.addEventListener('change', () => {
  nameSite(sitePicker.value);
  keepSiteInAddress();
  onSiteChange();
});
holdPageWhile(() => !isUsed('rams', typedTexts()));
void loadPortalContext();
