import { byId } from '../../../ui/by-id.ts';
import { tell } from '../../../ui/dialogs.ts';
import { printBlank } from '../opening.ts';
import type { FormKey } from '../records.ts';

byId('documents').addEventListener('click', ({ target }) => {
  const { blank, soon } = (target as HTMLElement).dataset;
  if (blank) void printBlank(blank as FormKey);
  if (soon !== undefined) void tell('Digital version coming soon!');
});
