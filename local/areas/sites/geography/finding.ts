import type { Position } from '../../../../src/sites/records.ts';
import { hospitals, places } from './places.ts';

/** Finds places by address and by position, as far as the built-in lists go. */

const plain = (text: string) => text.toLowerCase().replace(/[^a-z0-9]+/g, '');

/** The exact postcode wins, then its district, then the town. */
export function findAddress(address: string): Position | undefined {
  const written = plain(address);
  const district = /\b([a-z]{1,2}\d[a-z\d]?)\s*\d[a-z]{2}\b/i.exec(address)?.[1]?.toUpperCase();
  const found =
    places.find(({ postcode }) => written.includes(plain(postcode))) ??
    places.find(({ postcode }) => postcode.split(' ')[0] === district) ??
    places.find(({ town }) => new RegExp(`\\b${town}\\b`, 'i').test(address));
  return found && { lat: found.lat, lng: found.lng };
}

const earthRadius = 6371;
const radians = (degrees: number) => (degrees * Math.PI) / 180;

function kilometres(from: Position, to: Position) {
  const across = (to.lng - from.lng) * Math.cos(radians((from.lat + to.lat) / 2));
  return earthRadius * radians(Math.hypot(across, to.lat - from.lat));
}

function nearest<T extends Position>(list: readonly T[], position: Position) {
  return list
    .map((entry) => ({ entry, distance: kilometres(position, entry) }))
    .sort((one, other) => one.distance - other.distance);
}

/** Nothing is known about a position far from every place of the list. */
export function addressNear(position: Position) {
  const [first] = nearest(places, position);
  if (!first || first.distance > 30) return { line1: '', line2: '', line3: '', postcode: '' };
  const { street, town, postcode } = first.entry;
  return { line1: street, line2: '', line3: town, postcode };
}

export const hospitalsNear = (position: Position) =>
  nearest(hospitals, position)
    .slice(0, 3)
    .map(({ entry: { name, lat, lng }, distance }) => ({
      name,
      distance_km: Number(distance.toFixed(1)),
      directions_url: `https://www.openstreetmap.org/directions?route=${position.lat},${position.lng};${lat},${lng}`,
    }));
