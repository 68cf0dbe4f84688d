import { readStoredRecord } from '../../runtime/stored.ts';
import { byId } from '../../ui/by-id.ts';
import { askText, tell } from '../../ui/dialogs.ts';

const stored = readStoredRecord<Record<string, unknown>>('operativeSettings');

for (const list of byId('choices').querySelectorAll('select')) {
  if ([...list.options].some(({ value }) => value === stored[list.id])) list.value = String(stored[list.id]);
}
for (const tick of byId('choices').querySelectorAll('input')) tick.checked = Boolean(stored[tick.id] ?? true);

byId('deleteAccount').addEventListener('click', async () => {
  if ((await askText('Type DELETE to confirm account deletion:')) !== 'DELETE') return;
  await tell(
    'Deleting your account here is not available yet, and nothing has been deleted. Please ask your company’s administrator.',
  );
});
