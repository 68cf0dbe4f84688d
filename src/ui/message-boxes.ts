/** A screen's message boxes: one shows at a time, and a newer message never goes with an older one's time. */
export function messageBoxes<Kind extends string>(boxes: Record<Kind, HTMLElement | null>) {
  let timer: ReturnType<typeof setTimeout> | undefined;

  const hide = () => {
    clearTimeout(timer);
    for (const box of Object.values<HTMLElement | null>(boxes)) if (box) box.hidden = true;
  };
  const show = (kind: Kind, text: string, ms?: number) => {
    hide();
    const box = boxes[kind];
    if (!box) return;
    box.textContent = text;
    box.hidden = false;
    if (ms) timer = setTimeout(() => (box.hidden = true), ms);
  };
  return { show, hide };
}
