/*
 * Turns what is typed on three pages into a RAMS, an addendum to a saved RAMS, or a CPP. A
 * generator reads its fields, fills a template, has markupOf turn it into text, and gives that to
 * show, which puts a cleaned copy on the page and keeps the text in memory. Saving, printing,
 * downloading and editing work from that kept text, so they answer with a message until something
 * has been generated. Saving looks up the folder, name and site for the kind in filings and passes
 * one item to the store.
 */
import { html, render } from 'lit-html';
import { byId, input, typed, write } from '../../ui/by-id.ts';
import { utcDay } from '../../ui/dates.ts';
import { tell } from '../../ui/dialogs.ts';
import { markInvalid } from '../../ui/field-error.ts';
import { showBadge } from '../../ui/message-line.ts';
import { richText } from '../../ui/rich-text.ts';
import { ramsFolder, safetyFolder } from './folders.ts';
import { cleaned, downloadHtml, markupOf, printMarkup } from './markup.ts';
import { button, buttons, openModal } from './modal.ts';
import {
  type Answers,
  buildPrescanSummary,
  choices,
  contractsFolder,
  draftVersion,
  drawingsFolder,
  keyRisks,
  risksOf,
  siteSuggestion,
  siteWithId,
  today,
} from './rules.ts';
import { addItems, deviceIsFull, holdsSomething, itemWithId, loadVault, templateTexts } from './store.ts';

/** The three pages that make a document, and what can be done with one. */

type Kind = 'rams' | 'addendum' | 'cpp';

/**
 * The latest text of each kind, before cleaning. It lives as long as the page does, so a document
 * that was not saved to the vault is gone after a reload.
 */
const generated: Partial<Record<Kind, string>> = {};
/**
 * Name and site of the RAMS now held, fixed when it was generated. A site chosen in the wizard
 * afterwards does not change where that RAMS is filed.
 */
let currentDocMeta: { name: string; siteId: string } | undefined;

const wizardSite = () => siteWithId(typed('siteSelect'));
export const showChecks = (text: string) => render(richText(text), byId('aiChecks'));

/** What the wizard's side of the page shows before there is a RAMS. */
const atStart = ['ramsOutput', 'ramsStatus', 'ramsVersion', 'ramsRef'].map(
  (id) => [id, byId(id).cloneNode(true)] as const,
);

/** Both are wanted for the first document, and are fetched side by side. */
const documents = async () => (await Promise.all([import('./documents.ts'), cleaned('')]))[0];

/**
 * Every new or edited document passes through here. The cleaning is awaited before anything
 * changes, so if it fails, the page and the kept text both stay with the former document.
 */
async function show(kind: Kind, markup: string) {
  const output = byId(`${kind}Output`);
  output.replaceChildren(await cleaned(markup));
  // The text is kept as it was given, so the editor opens with what its user wrote; whoever uses
  // it must clean it again.
  generated[kind] = markup;
  output.scrollIntoView({ block: 'nearest' });
}

/**
 * The site and the answers are read before the first await, so a field changed while the templates
 * load cannot mix two sets of answers in one document.
 */
export async function generateRAMS() {
  const site = wizardSite();
  const answers: Answers = {
    workType: typed('workType'),
    environment: typed('environment'),
    depth: typed('qDepth') || 'TBC',
    services: typed('qServices'),
    traffic: typed('qTM'),
    lifting: typed('qLift'),
    confined: typed('qConfined'),
    concrete: typed('qConcrete'),
    constraints: typed('qConstraints') || 'None stated.',
  };
  // The random part runs from 1000 to 9999 and so has four digits: a draw of 0.5 gives 1000 +
  // 4500, and for the first site RAMS-ASHCOMBE-5500.
  const reference = `RAMS-${site.id.toUpperCase()}-${1000 + Math.floor(Math.random() * 9000)}`;
  const { ramsDocument } = await documents();
  await show('rams', markupOf(ramsDocument(site, reference, answers, templateTexts())));
  // Set only once show has succeeded, so that a failed run leaves the former name beside the
  // former document.
  currentDocMeta = { name: `${reference} - ${answers.workType}`, siteId: site.id };
  showBadge('ramsStatus', 'Draft generated', 'warn');
  write('ramsVersion', draftVersion);
  write('ramsRef', reference);

  // The same risksOf feeds the hazard, step and check tables, so this reminder agrees with what
  // those tables give for the same answers.
  const risks = risksOf(answers);
  const lifting = risks.lifting ? '**Lifting plan required**' : 'No lifting plan';
  const confined = risks.confined ? '**Confined space controls required**' : 'No confined space entry';
  showChecks(
    `- AI completeness check: ${lifting} | ${confined}\n- AI reminder: verify TM drawings / permits and confirm utilities before breaking ground.`,
  );
}

/**
 * Returns the RAMS page to its first state, leaving any addendum or CPP in memory. Fresh clones go
 * in, not the kept elements, so later changes to the page cannot spoil the copies needed for the
 * next reset. The old elements leave the page, so they must be looked up again by id.
 */
export function forgetRams() {
  generated.rams = currentDocMeta = undefined;
  for (const [id, element] of atStart) byId(id).replaceWith(element.cloneNode(true));
  input('aiPrescan').value = '';
  showChecks('- Upload drawings/contract docs to improve AI suggestions.');
}

export function aiSuggestFromSite() {
  input('aiPrescan').value = siteSuggestion(wizardSite(), holdsSomething(drawingsFolder));
}

/**
 * Only a work type that mentions a manhole changes the traffic answer, to the first choice, 2-way
 * temporary lights. Other work types leave it as it was.
 */
export function aiSuggestFromWorkType() {
  if (/manhole/i.test(typed('workType'))) input('qTM').value = choices.qTM[0];
}

export function aiSuggestFromUploads(uploads: readonly File[]) {
  const site = wizardSite();
  input('aiPrescan').value = buildPrescanSummary(site, uploads);
  showChecks(
    `- AI detected likely hazards: **${site.hazards.join(', ')}**\n- Brontavel recommends: **permits to dig**, **CAT & Genny**, **traffic management sign-off** and **utility drawings review**.`,
  );
}

export function refreshAddendumPicker() {
  const picker = byId<HTMLSelectElement>('addPick');
  // Read before the options are replaced, since the choice goes with them. The rebuilt option with
  // the same id is then selected again.
  const chosen = picker.value;
  const saved = loadVault().filter(({ type, docKind }) => type === 'generated' && docKind === 'RAMS');
  const offered = saved.map(({ id, name, version }) => new Option(`${name} | ${version}`, id, false, id === chosen));
  picker.replaceChildren(
    ...(offered.length > 0 ? offered : [new Option('No saved RAMS yet - generate & save one first', '')]),
  );
}

export async function generateAddendum() {
  // Looked up in the vault at this moment, as the item may have gone since the list was filled.
  const base = itemWithId(typed('addPick'));
  if (!base) return markInvalid(input('addPick'), 'Pick an existing RAMS first.');
  const change = {
    base: `${base.name} (${base.version})`,
    date: typed('addDate') || utcDay(new Date()),
    reason: typed('addReason'),
    description: typed('addDesc') || 'Change details not provided.',
  };
  const { addendumDocument } = await documents();
  return show('addendum', markupOf(addendumDocument(change)));
}

/**
 * The start date goes back to today at each call, but the contractor is filled in only while its
 * field is empty, so a name typed there is kept.
 */
export function refreshCppSites() {
  input('cppStart').value = utcDay(new Date());
  input('cppPC').value ||= 'Dervo Group Ltd (Demo)';
}

export async function generateCPP() {
  const plan = {
    contractor: typed('cppPC') || 'Principal Contractor',
    start: typed('cppStart') || utcDay(new Date()),
    notes: typed('cppNotes') || 'No additional notes provided.',
  };
  // Contracts come first and drawings second; both are plain booleans, so the type checker would
  // not notice a swap.
  const risks = keyRisks(holdsSomething(contractsFolder), holdsSomething(drawingsFolder));
  const { cppDocument } = await documents();
  return show('cpp', markupOf(cppDocument(siteWithId(typed('cppSite')), plan, risks)));
}

/**
 * What saving needs for each kind. The item is a function so that the date, the chosen site and
 * the RAMS details are read at the time of saving, not when the module loads.
 */
const filings = {
  rams: {
    missing: 'Generate RAMS first.',
    // The details are spread last, so their name replaces the plain 'RAMS Document', which stands
    // only when there are none.
    item: () => ({ folderPath: ramsFolder, docKind: 'RAMS', name: 'RAMS Document', ...currentDocMeta }) as const,
    saved: 'Saved RAMS to ISO Vault → 4. Health & Safety → RAMS (demo).',
  },
  addendum: {
    missing: 'Generate an addendum first.',
    item: () =>
      ({
        folderPath: ramsFolder,
        docKind: 'ADDENDUM',
        name: `ADDENDUM - ${today()}`,
        siteId: typed('siteSelect'),
      }) as const,
    saved: 'Saved Addendum to ISO Vault → 4. Health & Safety → RAMS (demo).',
  },
  cpp: {
    missing: 'Generate a CPP first.',
    item: () =>
      ({ folderPath: safetyFolder, docKind: 'CPP', name: `CPP - ${today()}`, siteId: typed('cppSite') }) as const,
    saved: 'Saved CPP to ISO Vault → 4. Health & Safety (demo).',
  },
};

export function saveGenerated(kind: Kind) {
  const { missing, item, saved } = filings[kind];
  const contentHtml = generated[kind];
  if (!contentHtml) return tell(missing);
  // The type together with the docKind 'RAMS' is what refreshAddendumPicker filters on, so
  // changing either would empty that list. An edited document is saved as edited, because show
  // replaced the kept text.
  return tell(addItems({ ...item(), type: 'generated', contentHtml, version: draftVersion }) ? saved : deviceIsFull);
}

/** A RAMS comes first, whichever page is open. */
function withDocumentInView(use: (markup: string) => unknown) {
  // An empty text counts as no document, so a RAMS whose markup was wiped in the editor gives way
  // to the addendum, then to the CPP.
  const markup = generated.rams || generated.addendum || generated.cpp;
  return markup ? use(markup) : tell('Generate a document first.');
}

export const printDoc = () => withDocumentInView((markup) => printMarkup('Brontavel Export', markup));
export const downloadAsHTML = () =>
  withDocumentInView((markup) => downloadHtml('Brontavel Export', 'brontavel-document', markup));

export function openEditor() {
  if (!generated.rams) return tell('Generate RAMS first.');
  return openModal('Edit Document (Demo)', ({ close }) => {
    // The dialog closes only after show has succeeded; if the cleaning fails it stays open with
    // the edits still in it. The document keeps its reference and name.
    const applyEdit = () => show('rams', input('editedMarkup').value).then(close);
    return html`<label>
        Edit the generated markup, then save the document to the vault.
        <textarea
          class="bv-input markup"
          id="editedMarkup"
          rows="16"
          spellcheck="false"
          .value=${generated.rams}
        ></textarea>
      </label>
      ${buttons(button('Apply', applyEdit, 'primary'), button('Cancel', close))}`;
  });
}
