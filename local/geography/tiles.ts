/*
 * Renders one map tile as an SVG string from a zoom level and a column and row. Places are
 * projected to pixels of the whole world at that zoom and shifted by the tile's corner, so
 * neighbouring tiles agree without knowing of each other. The roads are chosen once, when the
 * module loads, while town circles, labels and streets are worked out per tile. Streets come from
 * a repeatable pseudo-random function and not from stored data, so the same tile is drawn alike
 * each time.
 */
import { places } from './places.ts';

/** Draws map tiles: towns, the roads between them and, close up, a plan of streets that nobody has ever walked. */

const tileSize = 256;

export function drawTile(zoom: number, column: number, row: number): string {
  // The world is one tile wide at zoom 0 and doubles with each level: at zoom 3 it measures 2048
  // pixels, and column 2 starts at 512.
  const worldSize = tileSize * 2 ** zoom;
  const left = column * tileSize;
  const top = row * tileSize;
  const onTile = (lng: number, lat: number): Point => [
    ((lng + 180) / 360) * worldSize - left,
    mercator(lat) * worldSize - top,
  ];
  // The margin keeps a town whose centre lies on a neighbouring tile but whose circle or label
  // reaches into this one. Without it they would be cut off at the edge.
  const isNear = ([x, y]: Point, margin: number) =>
    x > -margin && y > -margin && x < tileSize + margin && y < tileSize + margin;

  const towns = places.map((place) => ({ ...place, point: onTile(place.lng, place.lat) }));
  const townRadius = worldSize / 12_000;
  const areas = towns
    .filter(({ point }) => isNear(point, townRadius))
    .map(({ point: [x, y] }) => `<circle cx="${r(x)}" cy="${r(y)}" r="${r(townRadius)}" fill="#e4e2dc"/>`);
  // Roads are not filtered by distance, since one can cross a tile that holds neither of its ends.
  // The viewBox clips the rest.
  const roads = roadsBetweenPlaces
    .map(([from, to]) => line([onTile(from.lng, from.lat), onTile(to.lng, to.lat)]))
    .join('');
  const labels =
    zoom < 8 ? [] : towns.filter(({ point }) => isNear(point, 120)).map(({ town, point }) => label(town, point));

  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${tileSize} ${tileSize}" width="${tileSize}" height="${tileSize}">
<rect width="100%" height="100%" fill="#eff1ea"/>${areas.join('')}${zoom >= 13 ? streets(zoom, left, top) : ''}
<path d="${roads}" fill="none" stroke="#d5b98a" stroke-width="${zoom < 8 ? 1 : 4}"/>
<path d="${roads}" fill="none" stroke="#fbe3b5" stroke-width="${zoom < 8 ? 0 : 2.5}"/>${labels.join('')}</svg>`;
}

type Point = [x: number, y: number];

/** A tenth of a pixel is fine enough, and keeps the drawing small. */
const r = (value: number) => Math.round(value * 10) / 10;
const line = (points: Point[]) => `M${points.map(([x, y]) => `${r(x)} ${r(y)}`).join('L')}`;

/**
 * Web Mercator's vertical position as a share of the world's height, counted from the north: the
 * equator gives 0.5, and latitude 51.5 about 0.333. The poles have no finite position.
 */
const mercator = (lat: number) => {
  const sine = Math.sin((lat * Math.PI) / 180);
  return 0.5 - Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI);
};

const label = (town: string, [x, y]: Point) =>
  `<text x="${r(x)}" y="${r(y) - 10}" text-anchor="middle" font-family="system-ui,sans-serif" font-size="13" font-weight="600" fill="#4b5563" stroke="#fff" stroke-width="3" paint-order="stroke">${town}</text>`;

/**
 * Each place is joined to its three nearest. Two that choose each other give the same road twice,
 * which merely draws over itself. The filter makes a new array, so sorting leaves places as it
 * was.
 */
const roadsBetweenPlaces = places.flatMap((from) =>
  places
    .filter((to) => to !== from)
    .sort((one, other) => away(from, one) - away(from, other))
    .slice(0, 3)
    .map((to) => [from, to] as const),
);

function away(from: (typeof places)[number], to: (typeof places)[number]) {
  // A degree of longitude counts for 0.6 of a degree of latitude: 1 east and 0.8 north are
  // hypot(0.6, 0.8) = 1 apart. The result only ranks neighbours.
  return Math.hypot((to.lng - from.lng) * 0.6, to.lat - from.lat);
}

/** The same corner gets the same place on every tile, so that streets run on across their edges. */
function streets(zoom: number, left: number, top: number) {
  const block = 64 * 2 ** (Math.min(zoom, 16) - 14);
  const scale = 2 ** Math.max(0, zoom - 16);
  // Comes to 64 pixels at zoom 14 and doubles with each level, as the world does, so a corner
  // keeps its place on the ground when zooming.
  const size = block * scale;
  // Moves a corner right and down by up to half a block. The 7 gives the two shifts different
  // inputs even where column and row are equal.
  const corner = (column: number, row: number): Point => [
    (column + chance(column, row) * 0.5) * size - left,
    (row + chance(row, column + 7) * 0.5) * size - top,
  ];
  // Starts a block early and ends late, because corners are shifted and lines must cross the edge.
  // With blocks of 64 and a start of 0 it gives -1 to 5.
  const range = (start: number) => {
    const first = Math.floor(start / size) - 1;
    return Array.from({ length: Math.ceil(tileSize / size) + 3 }, (_, index) => first + index);
  };
  const columns = range(left);
  const rows = range(top);
  const parks = columns.flatMap((column) =>
    rows
      .filter((row) => chance(column * 3, row * 5) > 0.93)
      .map((row) =>
        line([corner(column, row), corner(column + 1, row), corner(column + 1, row + 1), corner(column, row + 1)]),
      ),
  );
  const lines = [
    ...columns.map((column) => line(rows.map((row) => corner(column, row)))),
    ...rows.map((row) => line(columns.map((column) => corner(column, row)))),
  ].join('');
  return `<path d="${parks.join('')}" fill="#cfe3c4"/><path d="${lines}" fill="none" stroke="#d3d1cb" stroke-width="${zoom < 15 ? 3 : 9}"/><path d="${lines}" fill="none" stroke="#fff" stroke-width="${zoom < 15 ? 2 : 7}"/>`;
}

/** Between 0 and 1, and always the same for the same two numbers. */
function chance(one: number, other: number) {
  const mixed = Math.sin(one * 127.1 + other * 311.7) * 43_758.5453;
  // Subtracting the floor also brings negative values into range: -2.3 becomes 0.7.
  return mixed - Math.floor(mixed);
}
