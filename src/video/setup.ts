import { html, render } from 'lit-html';
import { backendBase, joinUrl } from '../runtime/base.ts';
import { safeArray } from '../runtime/text.ts';
import { byId, input } from '../ui/by-id.ts';
import type { Choice } from '../ui/choices.ts';
import { failedLoad } from '../ui/list-card.ts';
import {
  type AiVideoDefaults,
  type AssetKind,
  assetKinds,
  choicesIn,
  normalizeHex,
  type StudioCompany,
  type VideoAsset,
  type VideoOrder,
} from './records.ts';
import { companyProfile, serviceList, studioDefaults, uploadedAssets } from './requests.ts';

/** The studio's form: what fills it, and the order that it gives. */

const mostAssets = 60;

let company: StudioCompany = { company_id: null, company_name: null, logo_path: null };

export async function loadCompany() {
  const profile = await companyProfile();
  if (!profile) return;
  const { company_id = null, company_info, logo_path = null } = profile;
  company = { company_id, company_name: company_info?.companyName ?? null, logo_path };
  if (logo_path) {
    byId('logoPreview').textContent = '';
    render(html`<img alt="Company logo" src=${joinUrl(backendBase(), logo_path)} />`, byId('logoPreview'));
  }
  input('title').value ||= [company.company_name, 'Induction'].filter(Boolean).join(' ');
}

/** The lists that have said what is on offer. */
const loadedLists = new Set<string>();

/** A value that is no longer offered falls back to the first option, "Auto" or "None". While that is not known, it stays. */
function choose(select: HTMLSelectElement, value: string) {
  select.value = value;
  if (select.selectedIndex < 0 && !loadedLists.has(select.id)) select.add(new Option(value, value, false, true));
  if (select.selectedIndex < 0) select.selectedIndex = 0;
}

function fillSelect(id: string, choices: readonly Choice[]) {
  const select = byId<HTMLSelectElement>(id);
  const chosen = select.value;
  loadedLists.add(id);
  select.replaceChildren(select.options[0]!, ...choices.map(({ value, label }) => new Option(label, value)));
  choose(select, chosen);
}

function setPill(isReady: boolean) {
  const pill = byId('servicePill');
  pill.textContent = isReady ? 'HeyGen: ready' : 'HeyGen: not configured';
  pill.className = `bv-badge ${isReady ? 'good' : 'bad'}`;
}

export async function loadLists() {
  byId('result').hidden = true;
  setPill(false);
  const [voices, avatars, languages] = await Promise.all([
    serviceList('voices'),
    serviceList('avatars'),
    serviceList('languages'),
  ]);
  setPill(voices?.ok === true);
  if (voices && voices.ok !== false) fillSelect('voice', choicesIn('voices', voices));
  if (avatars && avatars.ok !== false) fillSelect('avatar', choicesIn('avatars', avatars));
  if (languages && languages.ok !== false) fillSelect('language', choicesIn('languages', languages));
}

let wereDefaultsRead = false;

/** Until they were, the form must not be saved over them. */
export const areDefaultsRead = () => wereDefaultsRead;

export async function loadDefaults() {
  const reply = await studioDefaults();
  wereDefaultsRead = Boolean(reply?.ok);
  const unread = 'The company’s defaults could not be loaded. A video made now leaves them as they are.';
  render(wereDefaultsRead ? '' : failedLoad(unread, loadDefaults), byId('defaultsFailure'));
  if (!reply?.ok || !reply.defaults) return;
  const { avatar_id, voice_id, language, brand_primary, brand_secondary, use_company_logo } = reply.defaults;
  if (avatar_id) choose(byId('avatar'), avatar_id);
  if (voice_id) choose(byId('voice'), voice_id);
  if (language) choose(byId('language'), language);
  if (brand_primary) input('brandPrimary').value = brand_primary;
  if (brand_secondary) input('brandSecondary').value = brand_secondary;
  input('useLogo').checked = Boolean(use_company_logo ?? input('useLogo').checked);
}

export async function loadAssets() {
  const load = async (kind: AssetKind) => {
    const reply = await uploadedAssets(kind);
    const assets = safeArray<VideoAsset>(reply?.ok && reply.assets);
    const choices = assets.flatMap(({ asset_id, filename }) =>
      asset_id ? [{ value: asset_id, label: filename || asset_id }] : [],
    );
    fillSelect(`${kind}Asset`, choices.slice(0, mostAssets));
  };
  await Promise.all(assetKinds.map(load));
}

export const readSettings = (): AiVideoDefaults => ({
  avatar_id: input('avatar').value || null,
  voice_id: input('voice').value || null,
  language: input('language').value || null,
  brand_primary: normalizeHex(input('brandPrimary').value),
  brand_secondary: normalizeHex(input('brandSecondary').value),
  use_company_logo: input('useLogo').checked,
});

const background = (kind: AssetKind) => ({
  picked: input(`${kind}Asset`).value,
  file: input(`${kind}File`).files?.[0],
});

export const readOrder = (): VideoOrder => ({
  company,
  type: input('videoType').value,
  title: input('title').value,
  script: input('script').value,
  settings: readSettings(),
  backgrounds: { image: background('image'), video: background('video') },
});
