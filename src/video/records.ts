import { asRecord, firstText } from '../runtime/text.ts';

/** What the studio tells the video service, and how it reads the service's lists. */

export const aiVideoTypes = { induction: 'Induction', toolbox: 'Toolbox Talk', training: 'Training' } as const;

export interface AiVideoDefaults {
  avatar_id: string | null;
  voice_id: string | null;
  language: string | null;
  brand_primary: string;
  brand_secondary: string;
  use_company_logo: boolean;
}

export interface VideoAsset {
  asset_id?: string;
  filename?: string;
}

export const assetKinds = ['image', 'video'] as const;
export type AssetKind = (typeof assetKinds)[number];

export interface VideoJob {
  job_id?: string | number;
  title?: string;
  status?: string;
  error?: string;
  saved?: { path?: string };
}

export interface StudioCompany {
  company_id: string | null;
  company_name: string | null;
  logo_path: string | null;
}

/** The form as it stood when "Generate & Save" was pressed. */
export interface VideoOrder {
  company: StudioCompany;
  type: string;
  title: string;
  script: string;
  settings: AiVideoDefaults;
  /** A file wins over an asset that was picked. */
  backgrounds: Record<AssetKind, { picked: string; file?: File }>;
}

export type AssetIds = Partial<Record<'logo' | AssetKind, string>>;

export function normalizeHex(colour: string) {
  const typed = colour.trim();
  return /^[\da-f]{6}$/i.test(typed) ? `#${typed}` : typed;
}

export function buildPrompt({ company, type, script, settings }: VideoOrder, { logo, image, video }: AssetIds) {
  const { language, avatar_id, voice_id, brand_primary: primary, brand_secondary: secondary } = settings;
  const lines = [
    `Create a professional ${type || 'training'} video for Brontavel.`,
    company.company_name && `Company: ${company.company_name}.`,
    language && `Language/locale: ${language}.`,
    (primary || secondary) && `Brand colours: primary ${primary || 'n/a'}, secondary ${secondary || 'n/a'}.`,
    avatar_id && `Prefer avatar_id: ${avatar_id}.`,
    voice_id && `Prefer voice_id: ${voice_id}.`,
    logo && `Include the company logo asset_id: ${logo}.`,
    image && `Use background image asset_id: ${image}.`,
    video && `Use background video asset_id: ${video}.`,
    'Script follows. Keep pacing clear and structured with headings.',
    '---',
  ];
  return [...lines.filter(Boolean), script].join('\n');
}

/** The service knows each choice under one of two names. */
export function buildConfig(settings: AiVideoDefaults, { logo, image, video }: AssetIds) {
  const { avatar_id, voice_id, language, brand_primary, brand_secondary } = settings;
  const files = [logo, image, video].flatMap((asset_id) => (asset_id ? [{ asset_id }] : []));
  return {
    ...(avatar_id && { avatar_id, avatarId: avatar_id }),
    ...(voice_id && { voice_id, voiceId: voice_id }),
    ...(language && { language, locale: language }),
    ...(brand_primary && { brand_primary }),
    ...(brand_secondary && { brand_secondary }),
    ...(files.length > 0 && { files }),
  };
}
export type VideoAgentConfig = ReturnType<typeof buildConfig>;

/** Where in the drive the video goes. */
export const destinationOf = ({ company, title, type }: VideoOrder) => ({
  company_id: company.company_id,
  title: title.trim() || `${type} video`,
  relative_folder: `General/AI Videos/${type}`,
  doc_type: 'forms',
});
export type VideoDestination = ReturnType<typeof destinationOf>;

type Item = Record<string, unknown>;

/** The service wraps its lists in several ways. */
function pickList(reply: unknown): Item[] {
  const body = asRecord(asRecord(reply).heygen ?? reply);
  const data = asRecord(body.data);
  const places = [body.data, data.voices, data.avatars, data.languages, data.items];
  return [...places, body.voices, body.avatars, body.languages].find(Array.isArray)?.map(asRecord) ?? [];
}

const readers = {
  voices(item: Item) {
    const name = firstText(item.name, item.display_name, item.voice_name, item.voice_id, item.id, item.voiceId);
    const locale = firstText(item.locale, item.language);
    return { value: firstText(item.voice_id, item.id, item.voiceId), label: locale ? `${name} (${locale})` : name };
  },
  avatars(item: Item) {
    const value = firstText(item.avatar_id, item.id, item.avatarId);
    return { value, label: firstText(item.name, item.display_name, item.avatar_name, value) };
  },
  languages(item: Item) {
    const value = firstText(item.code, item.locale, item.language, item.id);
    return { value, label: firstText(item.name, item.label, item.language, item.code, item.locale, value) };
  },
};
export type ServiceList = keyof typeof readers;

export const choicesIn = (list: ServiceList, reply: unknown) =>
  pickList(reply)
    .map(readers[list])
    .filter(({ value }) => value);

const mostRemembered = 200;

/** The first video that was saved since the last look, and the jobs to remember from now on. */
export function newsOf(jobs: readonly VideoJob[], seen: readonly string[]) {
  const saved = jobs.filter(({ saved, job_id }) => saved?.path && firstText(job_id));
  return {
    fresh: saved.find(({ job_id }) => !seen.includes(String(job_id))),
    seen: [...new Set([...seen, ...saved.map(({ job_id }) => String(job_id))])].slice(-mostRemembered),
  };
}
