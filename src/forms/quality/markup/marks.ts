import { svg } from 'lit-html';

/** Marks are kept in the drawing's own pixels, so that no size of the screen or the paper moves them. */

export type Point = readonly [x: number, y: number];

export type Shape =
  | { tool: 'pin'; at: Point; number: number }
  | { tool: 'circle' | 'rect'; at: Point }
  | { tool: 'text'; at: Point; words: string }
  | { tool: 'arrow' | 'draw'; points: Point[] };

export type Mark = Shape & { colour: string };
export type MarkupTool = Shape['tool'];

/** Up to this width a pin is 30 pixels across. On a wider drawing marks grow with it, or they would be specks. */
const usualWidth = 900;

export const scaleFor = (width: number) => Math.max(1, width / usualWidth);

export function markView(mark: Mark, scale: number) {
  if ('points' in mark) {
    const path =
      mark.tool === 'arrow' ? arrowPath(mark.points[0]!, mark.points.at(-1)!, 18 * scale) : `M${mark.points.join(' ')}`;
    return svg`<path d=${path} fill="none" stroke=${mark.colour} stroke-width=${3 * scale} />`;
  }
  return svg`<g transform="translate(${mark.at.join(' ')}) scale(${scale})" color=${mark.colour}>${stampView(mark)}</g>`;
}

function stampView(mark: Exclude<Shape, { points: Point[] }>) {
  switch (mark.tool) {
    case 'pin':
      return svg`<g class="pin"><circle r="15" fill="currentColor" /><text font-size="14" fill="#fff" text-anchor="middle">${mark.number}</text></g>`;
    case 'circle':
      return svg`<circle r="30" fill="none" stroke="currentColor" stroke-width="3" />`;
    case 'rect':
      return svg`<rect x="-25" y="-25" width="50" height="50" fill="none" stroke="currentColor" stroke-width="3" />`;
    case 'text':
      return svg`<text font-size="20" fill="currentColor">${mark.words}</text>`;
  }
}

function arrowPath(from: Point, [x, y]: Point, head: number) {
  const back = Math.atan2(from[1] - y, from[0] - x);
  const barb = (turn: number) => [x + head * Math.cos(back + turn), y + head * Math.sin(back + turn)];
  return `M${from} ${x},${y} M${barb(0.5)} ${x},${y} ${barb(-0.5)}`;
}
