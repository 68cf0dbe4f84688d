import type { Point } from './map/view.ts';

/** Where the device was, as records carry it. */
export interface GeoFix {
  lat: number;
  lng: number;
  accuracy_m: number;
  /** The device's clock when the position arrived, ISO 8601. */
  ts: string;
}

export const knowsPosition = () => Boolean(navigator.geolocation);

const fixOf = ({ coords }: GeolocationPosition): GeoFix => ({
  lat: coords.latitude,
  lng: coords.longitude,
  accuracy_m: coords.accuracy,
  ts: new Date().toISOString(),
});

/** One position, fresh unless an age is allowed. Rejects when the user or the device refuses, or when it takes too long. */
export function positionFix(patience = 8000, maximumAge = 0): Promise<GeoFix> {
  return new Promise((resolve, reject) => {
    const options = { enableHighAccuracy: true, timeout: patience, maximumAge };
    navigator.geolocation.getCurrentPosition((position) => resolve(fixOf(position)), reject, options);
  });
}

/** Follows the device until the function that it gives is called. */
export function watchPosition(moved: (fix: GeoFix) => void, failed: PositionErrorCallback, options?: PositionOptions) {
  const watch = navigator.geolocation.watchPosition((position) => moved(fixOf(position)), failed, {
    enableHighAccuracy: true,
    ...options,
  });
  return () => navigator.geolocation.clearWatch(watch);
}

const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** The distance in radii of the earth. The map's library knows it too, but may not have arrived. */
export function greatCircle(from: Point, to: Point) {
  const haversine =
    Math.sin(radians(to.lat - from.lat) / 2) ** 2 +
    Math.cos(radians(from.lat)) * Math.cos(radians(to.lat)) * Math.sin(radians(to.lng - from.lng) / 2) ** 2;
  return 2 * Math.asin(Math.min(1, Math.sqrt(haversine)));
}
