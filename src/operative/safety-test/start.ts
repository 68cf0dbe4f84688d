import { wireActions } from '../../ui/actions.ts';
import { whileBusy } from '../../ui/busy.ts';
import { byId, input } from '../../ui/by-id.ts';
import { takeFiles } from '../../ui/drop-zone.ts';
import { dropFormerEntries } from '../../ui/former-entries.ts';
import { whenSubmitted } from '../../ui/submit.ts';
import { showTab, wireTabs } from '../../ui/tabs.ts';
import { toast } from '../../ui/toast.ts';
import { candidate } from './candidate.ts';
import { downloadCard, printCard, updateCard } from './card.ts';
import {
  displayPhoto,
  fillRegistration,
  handlePhotoUpload,
  openCamera,
  register,
  toggleRegisterSection,
} from './registration.ts';
import { loadRevisionTopics, openRevision } from './revision.ts';
import { loadTest, wireTest } from './sitting.ts';
import type { TopicKey } from './topics.ts';

const tabs = byId('tabs');

function switchTab(name: string) {
  showTab(tabs, name);
  void updateCard();
  byId(`to-${name}`).focus({ preventScroll: true });
  scrollTo({ top: 0 });
}

async function completeRegistration() {
  if (!(await register())) return;
  void loadTest();
  loadRevisionTopics();
  toast({ title: 'Registration kept on this device', tone: 'good' });
  switchTab(candidate.read().pass ? 'card' : 'revision');
}

wireTabs(tabs, updateCard);
wireTest(() => switchTab(candidate.read().name ? 'card' : 'register'));
whenSubmitted(byId('registerForm'), () => whileBusy(byId('register'), 'Saving…', completeRegistration));
takeFiles(input('photoFile'), ([file]) => handlePhotoUpload(file!), byId('photoPreview'));
wireActions(document.body, {
  toggleRegisterSection: { run: toggleRegisterSection },
  upload: { run: () => input('photoFile').click() },
  openCamera: { run: openCamera },
  registerFirst: { run: () => switchTab('register') },
  clearPhoto: { run: () => displayPhoto('') },
  downloadCard: { run: downloadCard, busy: 'Preparing…' },
  printCard: { run: printCard },
});
for (const card of document.querySelectorAll<HTMLElement>('[data-topic]')) {
  card.addEventListener('click', () => openRevision(card.dataset.topic as TopicKey));
}

showTab(tabs, 'register');
void fillRegistration();
dropFormerEntries(byId('registerForm').querySelectorAll<HTMLInputElement>('input, select'));
void updateCard();
void loadTest();
loadRevisionTopics();
