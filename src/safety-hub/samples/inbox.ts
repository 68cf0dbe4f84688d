import { byId } from '../../ui/by-id.ts';
import { wireNotices } from '../notices.ts';

type Shell = { navigateFrame?: (page: string) => void } | undefined;

/** A parent of another origin cannot be looked into. */
const shellAround = () => (window.frameElement ? (parent.BV as Shell) : undefined);

byId('inbox').addEventListener('click', (event) => {
  const page = (event.target as Element).closest('tr')?.querySelector('a')?.pathname;
  if (!page) return;
  event.preventDefault();
  const shell = shellAround();
  if (shell?.navigateFrame) shell.navigateFrame(page);
  else location.assign(page);
});
wireNotices();
