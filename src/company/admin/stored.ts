import { readStoredRecord, writeStored } from '../../runtime/stored.ts';

/** What the admin panel keeps in this browser. No other screen reads it. */

const brandKey = 'brontavel_company_branding_v1';
const featuresKey = 'brontavel_company_features_v1';

export const defaultsBrand = {
  companyName: 'Your Company Ltd',
  address: 'Company address here',
  phone: '01234 567890',
  email: 'office@company.example',
  brandColor: '#ff7a00',
  /** A path, a data URL, or the reference of an uploaded logo in the picture store. */
  logoDataUrl: '/images/logo.png',
};
export const defaultsFeatures = { ai_rams: true, toolbox: true, audits: true, plant: true };

export type Brand = typeof defaultsBrand;
export type Features = typeof defaultsFeatures;

export const getBrand = (): Brand => ({ ...defaultsBrand, ...readStoredRecord<Brand>(brandKey) });
export const getFeatures = (): Features => ({ ...defaultsFeatures, ...readStoredRecord<Features>(featuresKey) });
export const setBrand = (brand: Brand) => writeStored(brandKey, JSON.stringify(brand));
export const setFeatures = (features: Features) => writeStored(featuresKey, JSON.stringify(features));

export const noRoom = 'Not saved: this browser has no room for it.';

/** Black or white, whichever stands out more from a colour of six hexadecimal digits. */
export function inkOn(colour: string) {
  const light = (at: number) => ((Number.parseInt(colour.slice(at, at + 2), 16) / 255 + 0.055) / 1.055) ** 2.4;
  return 0.2126 * light(1) + 0.7152 * light(3) + 0.0722 * light(5) > 0.179 ? '#000' : '#fff';
}
