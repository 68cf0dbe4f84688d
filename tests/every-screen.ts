/*
 * Pairs each built page with a role read from its own guard tag, then lays that page's special
 * needs over the entry.
 */
import { readFileSync } from 'node:fs';
import { workFolder } from '../local/place.ts';
import type { UserRole } from '../src/runtime/roles.ts';
import { builtScreens } from '../tools/built.ts';
import { screenNeeds } from './screen-needs.ts';

/** Each built screen, with somebody who may see it. */
export const everyScreen = () =>
  builtScreens(`${workFolder}/dist`).map(({ file, address }) => {
    const guard = /<meta name="bv-guard" content="([^"]*)"/.exec(readFileSync(file, 'utf8'));
    // No guard, or an empty one, gives site_manager.
    const firstRole = (guard?.[1]?.split(' ')[0] || 'site_manager') as UserRole;
    // Spread last, so a screen's needs can replace the role.
    return { file, address, role: firstRole as UserRole | null, ...screenNeeds[address] };
  });

export type Screen = ReturnType<typeof everyScreen>[number];
