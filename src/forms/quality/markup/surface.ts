import { nothing, render } from 'lit-html';
import { askText, askYesNo } from '../../../ui/dialogs.ts';
import { takeFiles } from '../../../ui/drop-zone.ts';
import { fileToDataURL } from '../../../ui/pictures.ts';
import { type Mark, type MarkupTool, markView, type Point, scaleFor, type Shape } from './marks.ts';

interface Markup {
  drawing: string;
  marks: Mark[];
  /** Pins placed since the last clearing. A new drawing goes on counting, for snag numbers do too. */
  pins: number;
}

/** The marks lie over the drawing as vectors, and the stroke under way on a layer of its own: a finger redraws one line. */
export function markupSurface(root: HTMLElement, changed: () => void) {
  const part = <Part extends Element = HTMLElement>(name: string) => root.querySelector<Part>(`[data-part="${name}"]`)!;
  const [surface, picture] = [part('surface'), part<HTMLImageElement>('drawing')];
  const colour = part<HTMLInputElement>('colour');
  let markup: Markup = { drawing: '', marks: [], pins: 0 };
  let currentTool: MarkupTool = 'pin';
  let stroke: { pointer: number; mark: Mark & { points: Point[] } } | undefined;

  const view = (mark: Mark) => markView(mark, scaleFor(picture.naturalWidth));
  const drawStroke = () => render(stroke ? view(stroke.mark) : nothing, part('stroke'));
  const drawMarks = () => render(markup.marks.map(view), part('marks'));

  async function show(next: Markup) {
    if (next.drawing) {
      picture.src = next.drawing;
      await picture.decode();
    }
    markup = next;
    for (const layer of surface.querySelectorAll('svg'))
      layer.setAttribute('viewBox', `0 0 ${picture.naturalWidth} ${picture.naturalHeight}`);
    surface.hidden = !next.drawing;
    part('upload').hidden = Boolean(next.drawing);
    drawMarks();
  }

  async function loadDrawing([file]: File[]) {
    const drawing = await pictureIn(file!);
    part('problem').textContent = drawing
      ? ''
      : `"${file!.name}" cannot be shown. Choose a picture; of a PDF, take a screenshot.`;
    if (!drawing) return;
    await show({ drawing, marks: [], pins: markup.pins });
    changed();
  }

  function pointOf({ clientX, clientY }: MouseEvent): Point {
    const { left, top, width, height } = picture.getBoundingClientRect();
    return [
      Math.round(((clientX - left) / width) * picture.naturalWidth),
      Math.round(((clientY - top) / height) * picture.naturalHeight),
    ];
  }

  function add(shape: Shape) {
    markup.marks.push({ colour: colour.value, ...shape });
    drawMarks();
    changed();
  }

  async function handleCanvasClick(event: MouseEvent) {
    const at = pointOf(event);
    if (currentTool === 'pin') add({ tool: 'pin', at, number: ++markup.pins });
    if (currentTool === 'circle' || currentTool === 'rect') add({ tool: currentTool, at });
    if (currentTool !== 'text') return;
    const words = await askText('Enter text:');
    if (words?.trim()) add({ tool: 'text', at, words });
  }

  function startMarkup(event: PointerEvent) {
    if (stroke || event.button !== 0 || (currentTool !== 'draw' && currentTool !== 'arrow')) return;
    surface.setPointerCapture(event.pointerId);
    stroke = { pointer: event.pointerId, mark: { tool: currentTool, colour: colour.value, points: [pointOf(event)] } };
  }

  function drawMarkup(event: PointerEvent) {
    if (event.pointerId !== stroke?.pointer) return;
    const { points, tool } = stroke.mark;
    points[tool === 'arrow' ? 1 : points.length] = pointOf(event);
    drawStroke();
  }

  /** A second finger makes it a pinch: the browser cancels the stroke, and none is left. */
  function endMarkup({ pointerId, type }: PointerEvent) {
    if (pointerId !== stroke?.pointer) return;
    const { mark } = stroke;
    stroke = undefined;
    drawStroke();
    if (type === 'pointerup' && new Set(mark.points.map(String)).size > 1) add(mark);
  }

  function selectTool(chosen: HTMLElement) {
    currentTool = chosen.dataset.tool as MarkupTool;
    surface.dataset.drawsWith = currentTool;
    for (const button of root.querySelectorAll('[data-tool]'))
      button.setAttribute('aria-pressed', String(button === chosen));
  }

  async function clearMarkup() {
    const { length } = markup.marks;
    if (!markup.drawing) return;
    if (
      length > 1 &&
      !(await askYesNo(`Remove all ${length} marks from the drawing?`, { verb: 'Remove marks', isDestructive: true }))
    )
      return;
    markup = { ...markup, marks: [], pins: 0 };
    drawMarks();
    changed();
  }

  for (const chooser of root.querySelectorAll<HTMLInputElement>('[type="file"]')) takeFiles(chooser, loadDrawing);
  for (const button of root.querySelectorAll<HTMLElement>('[data-tool]'))
    button.addEventListener('click', () => selectTool(button));
  for (const button of root.querySelectorAll('[data-clears]')) button.addEventListener('click', clearMarkup);
  surface.addEventListener('click', handleCanvasClick);
  surface.addEventListener('pointerdown', startMarkup);
  surface.addEventListener('pointermove', drawMarkup);
  surface.addEventListener('pointerup', endMarkup);
  surface.addEventListener('pointercancel', endMarkup);

  return {
    read: (): Markup => ({ ...markup, marks: [...markup.marks] }),
    restore: show,
    hasPin: (number: number) => markup.marks.some((mark) => mark.tool === 'pin' && mark.number === number),
  };
}

/** At its full size, for a plan's small print must stay readable. Empty text for what is no picture. */
async function pictureIn(file: File) {
  try {
    const trial = Object.assign(new Image(), { src: await fileToDataURL(file) });
    await trial.decode();
    return trial.src;
  } catch {
    return '';
  }
}
