/*
 * Turns a list, a record of flags or a single value into permission keys, and checks a required
 * key against such a list.
 */
import { asText } from './text.ts';

/** What a user may see: dotted keys, where "*" stands for everything and "forms.*" for all that lies below. */

type Granted = readonly string[];

export function normalizePermissions(value: unknown): string[] {
  if (value === undefined || value === null) return [];
  if (Array.isArray(value)) return value.map(asText).filter(Boolean);
  if (typeof value === 'object') {
    // A nested list wins: flags beside it are ignored.
    if ('permissions' in value && Array.isArray(value.permissions)) return normalizePermissions(value.permissions);
    return Object.entries(value)
      .filter(([, switchedOn]) => switchedOn === true)
      .map(([flag]) => `feature.${flag}`.trim());
  }
  const key = String(value).trim();
  return key ? [key] : [];
}

export function hasPermission(required: unknown, granted: Granted): boolean {
  const key = asText(required);
  if (!key) return true;
  const keys = new Set(granted.map((entry) => entry.trim()));
  const segments = key.split('.');
  // For `admin.permissions.manage` the wildcards tried are `admin.*`, `admin.permissions.*` and
  // `admin.permissions.manage.*`; the last lets `admin.*` grant `admin` itself.
  return (
    keys.has('*') || keys.has(key) || segments.some((_, end) => keys.has(`${segments.slice(0, end + 1).join('.')}.*`))
  );
}
