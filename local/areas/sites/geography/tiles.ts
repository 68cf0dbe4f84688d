import { coast } from './coast.ts';
import { type Place, places } from './places.ts';

/** Draws map tiles: coast, towns, the roads between them and, close up, a plan of streets that nobody has ever walked. */

const tileSize = 256;
type Point = [x: number, y: number];

const streetMap = {
  sea: '#c9dce8',
  land: '#f2f3ee',
  town: '#e3e1da',
  park: '#cfe3c4',
  street: '#fff',
  streetEdge: '#d3d1cb',
  road: '#fce6b8',
  roadEdge: '#dcbd85',
};
/** The same country from above. */
const aerialView: typeof streetMap = {
  sea: '#31495a',
  land: '#6f8260',
  town: '#8b8a80',
  park: '#566f49',
  street: '#b3b0a6',
  streetEdge: '#7b7c70',
  road: '#c9c5b8',
  roadEdge: '#84857a',
};

export function drawTile(zoom: number, column: number, row: number, fromAbove = false): string {
  const colours = fromAbove ? aerialView : streetMap;
  const worldSize = tileSize * 2 ** zoom;
  const left = column * tileSize;
  const top = row * tileSize;
  const onTile = ({ lng, lat }: { lng: number; lat: number }): Point => [
    ((lng + 180) / 360) * worldSize - left,
    mercator(lat) * worldSize - top,
  ];

  const land = coast
    .map((island) => clipped(island.map(([lng = 0, lat = 0]) => onTile({ lng, lat }))))
    .filter((island) => island.length > 0)
    .map((island) => `${line(island)}Z`)
    .join('');
  const townRadius = worldSize / 14_000;
  const areas = places
    .map(onTile)
    .filter((point) => isNear(point, townRadius))
    .map(([x, y]) => `<circle cx="${r(x)}" cy="${r(y)}" r="${r(townRadius)}"/>`)
    .join('');
  const roads = roadsBetweenPlaces.map((ends) => line(ends.map(onTile))).join('');
  const labels =
    zoom < 7
      ? ''
      : labelled(worldSize)
          .map((place) => label(place.town, onTile(place)))
          .join('');
  const roadWidth = zoom < 8 ? 1 : 3;

  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${tileSize} ${tileSize}" width="${tileSize}" height="${tileSize}">
<rect width="100%" height="100%" fill="${colours.sea}"/><path d="${land}" fill="${colours.land}"/><g fill="${colours.town}">${areas}</g>${zoom >= 13 ? streets(zoom, left, top, colours) : ''}
<path d="${roads}" fill="none" stroke="${colours.roadEdge}" stroke-width="${roadWidth + 1.5}"/><path d="${roads}" fill="none" stroke="${colours.road}" stroke-width="${roadWidth}"/>
<g text-anchor="middle" font-family="system-ui,sans-serif" font-size="13" font-weight="600" fill="#465063" stroke="#fff" stroke-width="3" paint-order="stroke">${labels}</g></svg>`;
}

/** A tenth of a pixel is fine enough, and keeps the drawing small. */
const r = (value: number) => Math.round(value * 10) / 10;
const line = (points: readonly Point[]) => `M${points.map(([x, y]) => `${r(x)} ${r(y)}`).join('L')}`;
const isNear = ([x, y]: Point, margin: number) =>
  x > -margin && y > -margin && x < tileSize + margin && y < tileSize + margin;

const mercator = (lat: number) => {
  const sine = Math.sin((lat * Math.PI) / 180);
  return 0.5 - Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI);
};

/** What of an outline lies on the tile, cut off at one edge after the other. */
function clipped(outline: Point[]): Point[] {
  const edges = [
    { axis: 0, limit: 0, side: 1 },
    { axis: 0, limit: tileSize, side: -1 },
    { axis: 1, limit: 0, side: 1 },
    { axis: 1, limit: tileSize, side: -1 },
  ] as const;
  return edges.reduce((points, { axis, limit, side }) => {
    const inside = (point: Point) => (point[axis] - limit) * side >= 0;
    return points.flatMap((to, index) => {
      const from = points.at(index - 1)!;
      const share = (limit - from[axis]) / (to[axis] - from[axis]);
      const crossing: Point = [from[0] + (to[0] - from[0]) * share, from[1] + (to[1] - from[1]) * share];
      return [...(inside(from) === inside(to) ? [] : [crossing]), ...(inside(to) ? [to] : [])];
    });
  }, outline);
}

const away = (from: Place, to: Place) => Math.hypot((to.lng - from.lng) * 0.6, to.lat - from.lat);

/** A road joins two places when no third one lies closer to both. */
const roadsBetweenPlaces = places.flatMap((from, index) =>
  places
    .slice(index + 1)
    .filter((to) => !places.some((other) => Math.max(away(from, other), away(other, to)) < away(from, to)))
    .map((to) => [from, to]),
);

/** Where towns crowd, the first of the list keeps its name. Every tile of a zoom decides alike. */
function labelled(worldSize: number): Place[] {
  const room = (70 / worldSize) * 360 * 0.6;
  return places.reduce<Place[]>(
    (chosen, place) =>
      chosen.some((other) => other.town === place.town || away(other, place) < room) ? chosen : [...chosen, place],
    [],
  );
}

const label = (town: string, point: Point) =>
  isNear(point, 90) ? `<text x="${r(point[0])}" y="${r(point[1]) - 10}">${town}</text>` : '';

/** The same corner gets the same place on every tile, so that streets run on across their edges. */
function streets(zoom: number, left: number, top: number, colours: typeof streetMap) {
  const size = 2 ** (zoom - 8);
  const corner = (column: number, row: number): Point => [
    (column + chance(column, row) * 0.5) * size - left,
    (row + chance(row, column + 7) * 0.5) * size - top,
  ];
  const range = (start: number) => {
    const first = Math.floor(start / size) - 1;
    return Array.from({ length: Math.ceil(tileSize / size) + 3 }, (_, index) => first + index);
  };
  const columns = range(left);
  const rows = range(top);
  const parks = columns.flatMap((column) =>
    rows
      .filter((row) => chance(column * 3, row * 5) > 0.94)
      .map((row) =>
        line([corner(column, row), corner(column + 1, row), corner(column + 1, row + 1), corner(column, row + 1)]),
      ),
  );
  const lines = [
    ...columns.map((column) => line(rows.map((row) => corner(column, row)))),
    ...rows.map((row) => line(columns.map((column) => corner(column, row)))),
  ].join('');
  const width = Math.min(12, 2 ** (zoom - 13));
  return `<path d="${parks.join('')}" fill="${colours.park}"/><path d="${lines}" fill="none" stroke="${colours.streetEdge}" stroke-width="${width + 1.5}"/><path d="${lines}" fill="none" stroke="${colours.street}" stroke-width="${width}"/>`;
}

/** Between 0 and 1, and always the same for the same two numbers. */
function chance(one: number, other: number) {
  const mixed = Math.sin(one * 127.1 + other * 311.7) * 43_758.5453;
  return mixed - Math.floor(mixed);
}
