import { blockTypes, isWritten, presets, temporaryWorksStatuses } from '../../../src/safety-hub/plans/records.ts';
import { area, type AskedByUser, type Demo, fileAnswer, forOffice, found, refuse } from '../../area.ts';
import { makePdf } from '../../pdf.ts';
import type { Reach } from '../../store.ts';
import { letterheadOf } from '../company/records.ts';
import { sitesOf } from '../sites/records.ts';
import { documentBlocks, type SavedBlock, siteDocuments, siteNamed, temporaryWorks } from './records.ts';
import { forWorkforce, oneOf, required } from './tracked.ts';

/** A site's construction phase plan, its manual handling assessment and its temporary works. */

const documentTitles = { CPP: 'Construction Phase Plan', MHA: 'Manual Handling Assessment' } as const;

/** No screen creates these documents, so every site has one of each kind from the moment somebody looks. */
const documentOf = (reach: Reach, site_id: string, doc_type: keyof typeof documentTitles) =>
  siteDocuments(reach).first({ site_id, doc_type }) ??
  siteDocuments(reach).add({ site_id, doc_type, title: documentTitles[doc_type] });

const versionAsked = (asked: AskedByUser) => found(siteDocuments(asked).get(asked.params.id!), 'Document version');

const blocksOf = (reach: Reach, version_id: number) =>
  documentBlocks(reach)
    .all({ version_id })
    .sort(
      (one, other) =>
        one.section_key.localeCompare(other.section_key, 'en', { numeric: true }) || one.sort_order - other.sort_order,
    );

function addBlock(asked: AskedByUser) {
  const { body } = asked;
  const version_id = versionAsked(asked).id;
  const block_type = oneOf(blockTypes, body.block_type, 'block type');
  const asset_id = Number.isInteger(body.asset_id) ? Number(body.asset_id) : undefined;
  if (!isWritten({ block_type }) && asset_id === undefined)
    throw refuse(400, 'An image or a drawing needs its asset_id, as a number');
  const last = Math.max(0, ...blocksOf(asked, version_id).map(({ sort_order }) => sort_order));
  documentBlocks(asked).add({
    version_id,
    block_type,
    asset_id,
    section_key: required(body.section_key, 'A section key'),
    content_text: String(body.content_text ?? ''),
    sort_order: Number(body.sort_order) || last + 10,
  });
}

function onPaper({ block_type, content_text = '', asset_id }: SavedBlock): string[] {
  if (block_type === 'text') return [content_text];
  if (block_type === 'bullets') {
    const points = content_text.split('\n').filter((line) => line.trim());
    return points.map((point) => `• ${point.replace(/^\s*[-•*]\s+/, '')}`);
  }
  return [`${block_type === 'image' ? 'Image' : 'Drawing'}: asset ${asset_id}. ${content_text}`];
}

function versionAsPdf(asked: AskedByUser) {
  const { id, title, site_id } = versionAsked(asked);
  const bySection = Map.groupBy(blocksOf(asked, id), ({ section_key }) => section_key);
  const sections = [...bySection].map(([key, blocks]) => ({
    heading: `Section ${key}`,
    paragraphs: blocks.flatMap(onPaper),
  }));
  const subtitle = `${siteNamed(asked, site_id).site_name} (${site_id}), revision A, version 1`;
  return fileAnswer(
    makePdf({ letterhead: letterheadOf(asked), title, subtitle, sections }),
    'application/pdf',
    `${title} ${site_id}.pdf`,
  );
}

const temporaryWorksIn = ({ body }: AskedByUser, heldStatus = 'open') => ({
  tw_ref: required(body.tw_ref, 'TW Ref'),
  title: required(body.title, 'Title'),
  category: String(body.category ?? ''),
  designer: String(body.designer ?? ''),
  checker: String(body.checker ?? ''),
  status: oneOf([...temporaryWorksStatuses, heldStatus], body.status, 'status'),
  notes: String(body.notes ?? ''),
});

const siteCodeAsked = (asked: AskedByUser) => siteNamed(asked, asked.params.site).site_id;

export default area({
  after: ['sites/sites'],
  routes: {
    'GET /api/sites/:site/documents': forWorkforce((asked) => ({
      ok: true,
      documents: (['CPP', 'MHA'] as const)
        .map((type) => documentOf(asked, siteCodeAsked(asked), type))
        .map((document) => ({
          ...document,
          active_version_id: document.id,
          active_revision_code: 'A',
          active_version_no: 1,
        })),
    })),
    'GET /api/document-versions/:id/blocks': forWorkforce((asked) => ({
      ok: true,
      blocks: blocksOf(asked, versionAsked(asked).id),
    })),
    'POST /api/document-versions/:id/blocks': forOffice(addBlock),
    'GET /api/document-versions/:id/pdf': forWorkforce(versionAsPdf),
    'PUT /api/blocks/:id': forOffice((asked) => {
      found(
        documentBlocks(asked).change(asked.params.id!, { content_text: String(asked.body.content_text ?? '') }),
        'Block',
      );
    }),

    'GET /api/sites/:site/temporary-works/items': forWorkforce((asked) => ({
      ok: true,
      items: temporaryWorks(asked).all({ site_id: siteCodeAsked(asked) }),
    })),
    'POST /api/sites/:site/temporary-works/items': forOffice((asked) => {
      temporaryWorks(asked).add({ ...temporaryWorksIn(asked), site_id: siteCodeAsked(asked) });
    }),
    'PUT /api/temporary-works/items/:id': forOffice((asked) => {
      const { id, status } = found(temporaryWorks(asked).get(asked.params.id!), 'Item');
      temporaryWorks(asked).change(id, temporaryWorksIn(asked, status));
    }),
  },
  seed,
});

function seed(demo: Demo) {
  const { site_id } = sitesOf(demo).all()[0]!;
  const plan = [
    ['1.1', 'text', 'Two-storey basement behind a contiguous piled wall, with drainage and a ground floor slab.'],
    [
      '2.1',
      'bullets',
      'Everybody is inducted before starting\nDaily briefing at 07:30\nPermit to dig for every excavation',
    ],
    [
      '3.1',
      'text',
      'In an emergency, muster in the car park on Bridge Street. The nearest A&E is Manchester Royal Infirmary.',
    ],
  ] as const;
  for (const [section_key, block_type, content_text] of plan) {
    documentBlocks(demo).add({
      version_id: documentOf(demo, site_id, 'CPP').id,
      section_key,
      block_type,
      content_text,
      sort_order: 10,
    });
  }
  documentBlocks(demo).add({ version_id: documentOf(demo, site_id, 'MHA').id, ...presets.kerbing });

  const designed = { site_id, designer: 'Pennine Design', category: 'TW2' };
  temporaryWorks(demo).add({
    ...designed,
    tw_ref: 'TW-001',
    title: 'Basement propping',
    checker: 'R. Okoye',
    status: 'installed',
    notes: 'Inspect weekly.\nHold point before striking.',
  });
  temporaryWorks(demo).add({
    ...designed,
    tw_ref: 'TW-002',
    title: 'Piling mat',
    category: 'TW1',
    checker: '',
    status: 'designed',
    notes: '',
  });
}
