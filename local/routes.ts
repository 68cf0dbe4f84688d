import type { Area, Route } from './area.ts';

export interface PlacedRoute {
  method: string;
  path: string;
  route: Route;
}

/** All areas' routes in the order in which they are tried: "/api/sites/list" comes before "/api/sites/:id". */
export function routesOf(areas: Map<string, Area>): PlacedRoute[] {
  const owners = new Map<string, string>();
  const placed: PlacedRoute[] = [];
  for (const [owner, { routes }] of areas) {
    for (const [name, route] of Object.entries(routes)) {
      const shape = name.replace(/\/:\w+/g, '/:');
      if (owners.has(shape)) throw new Error(`"${name}" is answered twice: in ${owners.get(shape)} and in ${owner}`);
      owners.set(shape, owner);
      const [method = '', path = ''] = name.split(' ');
      placed.push({ method, path, route });
    }
  }
  return placed.sort((one, other) => openness(one.path).localeCompare(openness(other.path)));
}

/** A digit for each segment: fixed, a parameter with a pattern, any parameter, the whole rest. */
const openness = (path: string) =>
  path
    .split('/')
    .map((segment) => (/^\*|\{\.[+*]/.test(segment) ? 3 : !segment.startsWith(':') ? 0 : segment.includes('{') ? 1 : 2))
    .join('');
