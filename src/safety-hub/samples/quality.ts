import { byId } from '../../ui/by-id.ts';
import { wireTabs } from '../../ui/tabs.ts';
import { wireNotices } from '../notices.ts';

const outcomes = [...byId('outcomes').querySelectorAll('button')];
for (const pressed of outcomes) {
  pressed.addEventListener('click', () =>
    outcomes.forEach((button) => button.setAttribute('aria-pressed', String(button === pressed))),
  );
}
wireTabs(byId('quality-tabs'));
wireNotices();
