import { nothing, render } from 'lit-html';
import { learnCompany } from '../../runtime/me.ts';
import { wireActions } from '../../ui/actions.ts';
import { byId, write } from '../../ui/by-id.ts';
import { messageBoxes } from '../../ui/message-boxes.ts';
import { forgetPicture, keepPicture, readPicture } from '../../ui/picture-store.ts';
import { fileToDataURL } from '../../ui/pictures.ts';
import { saveFile } from '../../ui/save-file.ts';
import { isColour } from '../records.ts';
import { openClientDirectory } from './clients.ts';
import {
  defaultsBrand,
  defaultsFeatures,
  getBrand,
  getFeatures,
  inkOn,
  noRoom,
  setBrand,
  setFeatures,
} from './stored.ts';
import { accreditationsView, brandingView, exportsView, featuresView, snapshotView, usersView } from './views.ts';

/** The company portal's administration page: tools on the left, and the one that is open on the right. */

const body = byId('panelBody');
const lines = messageBoxes({ ok: byId('panelOk'), bad: byId('panelBad') });

const panels = {
  snapshot: ['Company Snapshot', 'Local Demo', () => snapshotView(getBrand(), getFeatures())],
  users: ['Users & Invites', 'Demo UI', usersView],
  branding: ['Company Branding', 'Local Save', () => brandingView(getBrand(), previewLogo)],
  features: ['Feature Toggles', 'Local Save', () => featuresView(getFeatures())],
  accreditations: ['ISO / Accreditations Profile', 'Coming Soon', accreditationsView],
  exports: ['Exports & Backup', 'Demo', exportsView],
} as const;
type Panel = keyof typeof panels;

const control = (name: string) => body.querySelector<HTMLInputElement>(`[name="${name}"]`)!;
const setMsg = (text: string) => lines.show('ok', text, 3000);

function setPanel(name: Panel) {
  const [title, pill, view] = panels[name];
  write('panelTitle', title);
  write('panelPill', pill);
  lines.hide();
  // Anew, so that no unsaved change survives in a control.
  render(nothing, body);
  render(view(), body);
  for (const tile of document.querySelectorAll<HTMLElement>('.tiles button')) {
    tile.setAttribute('aria-current', String(tile.dataset.do === name));
  }
  const { brandColor } = getBrand();
  const accent = isColour(brandColor) ? brandColor : defaultsBrand.brandColor;
  document.body.style.setProperty('--accent', accent);
  document.body.style.setProperty('--on-accent', inkOn(accent));
}

/** On a phone the panel stands below the tools. */
function openPanel(name: Panel) {
  setPanel(name);
  byId('panelTitle').focus({ preventScroll: true });
  byId('panelTitle').scrollIntoView();
}

function saveSwitches(done: string) {
  const switched = Object.keys(defaultsFeatures).map((name) => [name, control(name).checked]);
  if (setFeatures({ ...getFeatures(), ...Object.fromEntries(switched) })) setMsg(done);
  else lines.show('bad', noRoom);
}

function sendInvite() {
  const email = control('email').value.trim();
  if (email) setMsg(`OK Invite prepared for ${email} (${control('role').value.trim() || 'role not set'})`);
  else lines.show('bad', 'Enter an email.', 3000);
}

async function previewLogo() {
  const file = control('logo').files?.[0];
  const picture = body.querySelector('img');
  if (file && picture) picture.src = await fileToDataURL(file);
}

async function saveBranding() {
  const earlier = getBrand();
  const brand = { ...earlier };
  for (const name of ['companyName', 'email', 'phone', 'address', 'brandColor'] as const) {
    brand[name] = control(name).value.trim() || earlier[name];
  }
  const logo = control('logo').files?.[0];
  if (logo)
    brand.logoDataUrl = await fileToDataURL(logo)
      .then(keepPicture)
      .catch(() => '');
  const isSaved = (!logo || brand.logoDataUrl !== '') && setBrand(brand);
  if (logo) void forgetPicture((isSaved ? earlier : brand).logoDataUrl);
  if (!isSaved) return lines.show('bad', noRoom);
  openPanel('snapshot');
  setMsg('OK Branding saved (demo).');
}

function download(what: string, record: object) {
  saveFile(`brontavel-${what}.json`, JSON.stringify(record, null, 2), 'application/json');
  setMsg(`Download Exported ${what} JSON.`);
}

async function exportBrand() {
  const brand = getBrand();
  download('branding', { ...brand, logoDataUrl: await readPicture(brand.logoDataUrl) });
}

async function start() {
  // Until it is known whose settings to show, the defaults would stand there and be saved over them.
  await learnCompany();
  wireActions(document.body, {
    ...Object.fromEntries(Object.keys(panels).map((name) => [name, { run: () => openPanel(name as Panel) }])),
    clients: { run: openClientDirectory },
    saveSnapshot: { run: () => saveSwitches('OK Saved feature toggles (demo).') },
    saveFeaturesPanel: { run: () => saveSwitches('OK Features saved (demo).') },
    saveBranding: { run: saveBranding, busy: 'Saving…' },
    sendInvite: { run: sendInvite },
    exportBrand: { run: exportBrand },
    exportFeatures: { run: () => download('features', getFeatures()) },
  });
  setPanel('snapshot');
}

void start();
