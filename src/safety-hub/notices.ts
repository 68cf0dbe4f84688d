import { tell } from '../ui/dialogs.ts';
import { toast } from '../ui/toast.ts';

/** Buttons that only answer with words: `data-toast` with its `data-text`, or `data-alert`. */
export function wireNotices() {
  document.addEventListener('click', ({ target }) => {
    const notice = (target as Element).closest<HTMLElement>('[data-toast], [data-alert]')?.dataset;
    if (notice?.alert) void tell(notice.alert);
    else if (notice) toast({ title: notice.toast, description: notice.text });
  });
}
