import { asText, firstText } from '../runtime/text.ts';
import { type AddressParts, joinAddress, type SiteRecord } from './records.ts';

/** A site's address is stored as one line and edited as four fields. No piece may be lost or doubled on the way. */

const pieces = (address: unknown) =>
  asText(address)
    .split(',')
    .map((piece) => piece.trim())
    .filter(Boolean);

/** The four address fields of a form, out of one record. */
export function addressParts(site: Partial<SiteRecord>): AddressParts {
  const parts = partsOf(site);
  const shown = pieces(joinAddress(parts)).map((piece) => piece.toLowerCase());
  const isWhole = pieces(site.address).every((piece) => shown.includes(piece.toLowerCase()));
  // Lines that are also stored by themselves leave no room for what was added between them since.
  return isWhole
    ? parts
    : partsOf({ address: site.address, postcode: firstText(site.postcode, site.address_postcode) });
}

function partsOf(site: Partial<SiteRecord>): AddressParts {
  const given = pieces(site.address);
  const last = given.at(-1) ?? '';

  // Saving changes the one-line address alone: a separate field that it no longer contains is out of date.
  const isCurrent = (field: string) =>
    given.length === 0 || `,${given.join(',')},`.toLowerCase().includes(`,${pieces(field).join(',')},`.toLowerCase());
  const current = (...fields: unknown[]) => fields.map(asText).find((field) => field && isCurrent(field));
  const separatePostcode = firstText(site.postcode, site.address_postcode);
  // Other systems write town and postcode without a comma between them.
  const endsWithIt = last.toLowerCase().endsWith(` ${separatePostcode.toLowerCase()}`);
  const keepsPostcode = isCurrent(separatePostcode) || endsWithIt;

  const line1 = current(site.address_line1);
  const line2 = current(site.address_line2);
  const line3 = current(site.address_line3, site.address_town);
  // A piece that one of them holds must not stand on another line too.
  const held = [line1, line2, line3].flatMap(pieces).map((piece) => piece.toLowerCase());
  const isFree = (piece: string) => !held.includes(piece.toLowerCase());
  const postcode = (keepsPostcode && separatePostcode) || (given.length > 1 && isFree(last) ? last : '');

  // A postcode that also stood on the third line would stay in the address when it is next changed.
  const third = thirdLine(given).filter(isFree).join(', ');
  const isOnlyPostcode =
    third === postcode && (isPostcode(third) || (separatePostcode !== '' && (keepsPostcode || !mayBeTown(third))));

  return {
    line1: line1 ?? given[0] ?? '',
    line2: line2 ?? (given.length > 2 && isFree(given[1]!) ? given[1]! : ''),
    line3: line3 ?? (isOnlyPostcode ? '' : third),
    postcode,
  };
}

/** Of any country: short, with a digit and without a word. */
const isPostcode = (part: string) => /^(?=.*\d)(?!.*[a-z]{3}\s*\d+$)(?!.*[a-z]{4})[a-z\d -]{4,10}$/i.test(part);
const mayBeTown = (part: string) => !/\d/.test(part) && /\p{Lu}\p{Ll}|\p{L}{4}/u.test(part);

/** A long address keeps all its pieces: what has no line of its own stands on the third. */
const thirdLine = (given: string[]) =>
  given.length < 3 ? given.slice(1) : given.slice(2, Math.max(3, given.length - 1));

/**
 * What to save as the one-line address after a form was filled from a record. An address that nobody touched goes
 * back as it came; in another one the last piece can stand on the third line and as the postcode, and is kept once.
 */
export function addressToSave(stored: unknown, shown: AddressParts, edited: AddressParts): string {
  if (asText(stored) && joinAddress(shown) === joinAddress(edited)) return asText(stored);
  const isRepeated = edited.line3.trim() === edited.postcode.trim();
  return joinAddress(isRepeated ? { ...edited, line3: '' } : edited);
}
