import { compressImageToDataURL } from '../../ui/pictures.ts';

/** The same record with smaller photos, for a device without room for it as it is. Signatures stay as they are. */
export async function withSmallerPhotos<T>(value: T): Promise<T>;
export async function withSmallerPhotos(value: unknown): Promise<unknown> {
  if (typeof value === 'string') return value.startsWith('data:image/jpeg') ? smaller(value) : value;
  if (typeof value !== 'object' || value === null) return value;
  const entries: [string, unknown][] = [];
  // One after the other: an old phone has memory for one large picture at a time.
  for (const [name, part] of Object.entries(value)) entries.push([name, await withSmallerPhotos(part)]);
  return Array.isArray(value) ? entries.map(([, part]) => part) : Object.fromEntries(entries);
}

async function smaller(photo: string) {
  const picture = await (await fetch(photo)).blob();
  const reduced = await compressImageToDataURL(picture, 1000, 0.6).catch(() => photo);
  return reduced.length < photo.length ? reduced : photo;
}
