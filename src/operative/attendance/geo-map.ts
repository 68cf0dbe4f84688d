import L from 'leaflet';
import { createMap } from '../../ui/map/map.ts';
import { publicBasemap } from '../../ui/map/tile-sources.ts';
import type { Point } from '../../ui/map/view.ts';
import { SITES } from './hours.ts';

/** Draws the sites' fences around the first position, and gives the function that moves the operative's mark. */
export function openGeoMap(box: HTMLElement, centre: Point) {
  const map = createMap(box, publicBasemap(), { centre, zoom: 14 });
  map.scrollWheelZoom.disable();
  for (const site of SITES)
    L.circle(site, { radius: site.radius, color: '#2563eb', fillOpacity: 0.15 }).bindPopup(site.name).addTo(map);
  const look = { radius: 8, color: '#fff', weight: 3, fillColor: '#b54708', fillOpacity: 1 };
  const mark = L.circleMarker(centre, look).bindPopup('You are here', { closeButton: false }).addTo(map);
  return (position: Point) => void mark.setLatLng(position).openPopup();
}
