export interface SiteDocument {
  doc_type?: string;
  title?: string;
  active_version_id?: number;
  active_revision_code?: string;
  active_version_no?: number;
}

export const blockTypes = ['text', 'bullets', 'image', 'drawing_ref'] as const;

export interface DocumentBlock {
  id: number;
  section_key: string;
  block_type: string;
  content_text?: string;
  asset_id?: number | null;
  sort_order?: number;
}

export const isWritten = ({ block_type }: Pick<DocumentBlock, 'block_type'>) =>
  block_type === 'text' || block_type === 'bullets';

export const documentLabel = ({ title, active_revision_code, active_version_no }: SiteDocument) =>
  `${title ?? ''} (${active_revision_code ?? ''} v${active_version_no ?? ''})`;

/** What the two pages of the block editor differ in. */
export const documentKinds = {
  CPP: { chooseFirst: 'Select a CPP first.', defaultSection: '2.1', hasAssets: true },
  MHA: { chooseFirst: 'Select an MHA first.', defaultSection: 'MHA.1', hasAssets: false },
} as const;

export const presets = {
  kerbing: {
    section_key: 'MHA.1',
    block_type: 'text',
    sort_order: 10,
    content_text: `Task: Kerb laying / kerb handling
Load: about 67kg for a standard 914mm concrete kerb (confirm product)
Frequency: repeated lifts
Distance: minimize carry distance

Main Risks:
- Musculoskeletal injury (back/shoulder)
- Crush injuries to fingers/toes
- Slips/trips while carrying
- Fatigue from repetition

Controls:
- Use kerb lifters / mechanical aids where practicable
- Team lift for heavy/awkward items
- Split deliveries close to point of use
- Maintain clear walking routes and level ground
- Rotate tasks & take micro-breaks
- Correct PPE: gloves, safety boots
Residual risk: Low/Med (site-specific).`,
  },
  slab: {
    section_key: 'MHA.2',
    block_type: 'text',
    sort_order: 20,
    content_text: `Task: Slab lifting / positioning
Load: confirm slab weight (often 30kg+)
Main Risks: back strain, finger traps, slips/trips

Controls:
- Use vacuum lifter or mechanical lift where possible
- Team lift where mechanical aid not possible
- Store slabs flat & stable, close to workface
- Lift with legs, keep load close to body
- Clear walk routes, keep hands clear of pinch points
Residual risk: Medium unless mechanical aid used.`,
  },
};

export const temporaryWorksStatuses = ['open', 'designed', 'checked', 'installed', 'closed'] as const;

export interface TemporaryWorksItem {
  id: number;
  tw_ref: string;
  title: string;
  category: string;
  designer: string;
  checker: string;
  status: string;
  notes: string;
}

export type TemporaryWorksFields = Omit<TemporaryWorksItem, 'id'>;

export const temporaryWorksFields = (item: Partial<TemporaryWorksItem>): TemporaryWorksFields => ({
  tw_ref: item.tw_ref ?? '',
  title: item.title ?? '',
  category: item.category ?? '',
  designer: item.designer ?? '',
  checker: item.checker ?? '',
  status: item.status || 'open',
  notes: item.notes ?? '',
});
