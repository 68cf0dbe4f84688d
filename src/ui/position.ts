/** Where the device was, as records carry it. */
export interface GeoFix {
  lat: number;
  lng: number;
  accuracy_m: number;
  /** The device's clock when the position arrived, ISO 8601. */
  ts: string;
}

export const knowsPosition = () => Boolean(navigator.geolocation);

/** One fresh position. Rejects when the user or the device refuses, or when it takes too long. */
export function positionFix(patience = 8000): Promise<GeoFix> {
  return new Promise((resolve, reject) => {
    navigator.geolocation.getCurrentPosition(
      ({ coords }) =>
        resolve({
          lat: coords.latitude,
          lng: coords.longitude,
          accuracy_m: coords.accuracy,
          ts: new Date().toISOString(),
        }),
      reject,
      { enableHighAccuracy: true, timeout: patience, maximumAge: 0 },
    );
  });
}
