import L from 'leaflet';
import { singlePress, whenPressed } from './map.ts';
import type { Point } from './view.ts';

/** Thousands of pins at once. They are painted on one canvas: as many elements or vectors would stall the map. */

export interface CirclePin {
  position: Point;
  look: PinLook;
  popup?: () => HTMLElement;
  onPress?: () => void;
}

/** Pins that look alike should share one object: each look is drawn once and then stamped. */
export interface PinLook {
  radius: number;
  weight: number;
  colour: string;
  outline?: string;
  dashes?: number[];
  opacity: number;
  /** The colour of a second ring around the pin. */
  halo?: string;
}

/** What of the surroundings is painted too, so that a map being dragged shows pins up to its edge. */
const overlap = 0.3;
/** How far beside a pin a finger may land. */
const tolerance = 6;

interface MapPresses {
  onPress(position: Point): void;
  /** While the next press is to place something, it goes to the map also where it meets a pin. */
  isAwaited(): unknown;
  /** For what a press is meant. */
  subject?(): unknown;
}

export function circlePins(map: L.Map, { onPress, isAwaited, subject }: MapPresses) {
  const canvas = L.DomUtil.create('canvas', 'leaflet-zoom-hide', map.getPane('overlayPane'));
  const context = canvas.getContext('2d')!;
  const stamps = new Map<PinLook, HTMLCanvasElement>();
  let stampedFor = 0;
  let pins: readonly CirclePin[] = [];
  let painted: { x: number; y: number; pin: CirclePin }[] = [];
  let nextPaint = 0;

  const paint = () => {
    const size = map.getSize();
    const margin = size.multiplyBy(overlap).round();
    const corner = map.containerPointToLayerPoint([0, 0]).subtract(margin);
    const area = size.add(margin.multiplyBy(2));
    const sharpness = devicePixelRatio;
    // It changes when the page is enlarged, or moved to another screen.
    if (sharpness !== stampedFor) stamps.clear();
    stampedFor = sharpness;
    L.DomUtil.setPosition(canvas, corner);
    canvas.width = area.x * sharpness;
    canvas.height = area.y * sharpness;
    canvas.style.width = `${area.x}px`;
    canvas.style.height = `${area.y}px`;

    // Of pins that hide one another only the topmost is painted.
    const spots = new Map<string, (typeof painted)[number]>();
    for (const pin of pins) {
      const { x, y } = map.latLngToLayerPoint(pin.position);
      const isInSight = x > corner.x && y > corner.y && x < corner.x + area.x && y < corner.y + area.y;
      if (isInSight) spots.set(`${x >> 2} ${y >> 2}`, { x, y, pin });
    }
    painted = [...spots.values()];
    for (const { x, y, pin } of painted) {
      const stamp = stampOf(pin.look, sharpness);
      const left = (x - corner.x) * sharpness - stamp.width / 2;
      const top = (y - corner.y) * sharpness - stamp.height / 2;
      context.drawImage(stamp, Math.round(left), Math.round(top));
    }
  };
  const paintSoon = () => {
    cancelAnimationFrame(nextPaint);
    nextPaint = requestAnimationFrame(paint);
  };

  const stampOf = (look: PinLook, sharpness: number) => {
    const existing = stamps.get(look);
    if (existing) return existing;
    const stamp = drawStamp(look, sharpness);
    stamps.set(look, stamp);
    return stamp;
  };

  /** The topmost pin there: the last one painted. */
  const pinAt = ({ x, y }: L.Point) =>
    isAwaited()
      ? undefined
      : painted.findLast(({ pin, ...at }) => Math.hypot(at.x - x, at.y - y) <= pin.look.radius + tolerance)?.pin;

  map.on('moveend resize', paintSoon);
  map.on('mousemove', ({ layerPoint }) => map.getContainer().classList.toggle('onPin', Boolean(pinAt(layerPoint))));
  const pressMap = singlePress(map, onPress, subject);
  whenPressed(map, (press) => {
    const pin = pinAt(press.layerPoint);
    if (!pin) return pressMap(press);
    pin.onPress?.();
    if (pin.popup) map.openPopup(pin.popup(), pin.position, { offset: [0, -pin.look.radius] });
  });

  return {
    draw(newPins: readonly CirclePin[]) {
      pins = newPins;
      paintSoon();
    },
  };
}

const haloDistance = 6;

function drawStamp(look: PinLook, sharpness: number) {
  const { radius, weight, colour, outline = colour, dashes = [], opacity, halo } = look;
  const stamp = document.createElement('canvas');
  const size = 2 * (radius + weight + haloDistance);
  stamp.width = stamp.height = size * sharpness;
  const context = stamp.getContext('2d')!;
  context.scale(sharpness, sharpness);
  context.arc(size / 2, size / 2, radius, 0, 2 * Math.PI);
  context.globalAlpha = opacity;
  context.fillStyle = colour;
  context.fill();
  context.globalAlpha = 1;
  context.lineWidth = weight;
  context.strokeStyle = outline;
  context.setLineDash(dashes);
  context.stroke();
  if (halo) {
    context.beginPath();
    context.arc(size / 2, size / 2, radius + haloDistance, 0, 2 * Math.PI);
    context.lineWidth = 2;
    context.strokeStyle = halo;
    context.setLineDash([]);
    context.stroke();
  }
  return stamp;
}
