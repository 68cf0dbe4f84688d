const entities: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };

/** For the markup that `openDrawer` takes; everything else is drawn with lit-html. Zero counts as nothing to show. */
export const escapeHtml = (value: unknown) => String(value || '').replace(/[&<>"']/g, (sign) => entities[sign]!);
