export interface Point {
  lat: number;
  lng: number;
}

export const defaultCentre: Point = { lat: 53.4808, lng: -2.2426 };
export const AUTO_FOCUS_ZOOM = 13;
export const AUTO_MAX_FIT_ZOOM = 14;
