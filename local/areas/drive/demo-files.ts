/*
 * Fills a store's drive with demonstration papers: a folder pack for each site that is not
 * archived, then a fixed list of PDFs for the first two of those sites and the company's own
 * folders. Each paper goes through `fileDocument`, so its folder follows the same rules as a real
 * document's. The sites must be in the store before this runs, for the packs and the papers hang
 * on their job codes.
 */
import type { Demo } from '../../area.ts';
import { makePdf } from '../../pdf.ts';
import { sitesOf } from '../sites/records.ts';
import { jobPacksFolder } from './folders.ts';
import { fileDocument, folderPacks, type Paper } from './records.ts';

const made = new Map<string, Uint8Array>();

/** Made once, however many stores are seeded. */
export function demoPaper(name: string) {
  const paragraphs = ['A demonstration document of Northgate Groundworks. It is not for use on a site.'];
  if (!made.has(name)) made.set(name, makePdf({ title: name.replace(/\.pdf$/, ''), sections: [{ paragraphs }] }));
  return made.get(name)!;
}

export function seedDrive(demo: Demo) {
  const sites = sitesOf(demo).all(({ archived }) => !archived);
  for (const { site_id, site_name } of sites) folderPacks(demo).add({ site_id, site_name, mirrored: false });

  // With fewer than two open sites the missing one is undefined, and its papers land in the
  // company's own folders.
  const [first, second] = sites.map(({ site_id }) => site_id);
  const day = (days: number) => demo.inDays(days).slice(0, 10);
  const lighting = `${jobPacksFolder}/Column 14 lamp replacement`;
  // The names share references that `links` can match: the talk and the permit carry one date, and
  // the variation, the delivery and the invoice all hold V012. A paper with neither type nor
  // folder lies at the site's root, where `organise` finds it.
  const papers: Omit<Paper, 'content'>[] = [
    { site: first, docType: 'rams', name: 'RAMS Basement excavation.pdf' },
    { site: first, docType: 'toolbox', name: `Toolbox talk Buried services ${day(-9)}.pdf` },
    { site: first, docType: 'permit', name: `Permit to dig ${day(-9)}.pdf` },
    { site: first, docType: 'drawing', name: 'C-101 General arrangement rev C.pdf' },
    { site: first, docType: 'drawing', name: 'C-204 Existing services rev A.pdf' },
    { site: first, folder: 'DRAWINGS/Temporary works', name: 'TW-01 Sheet pile propping.pdf' },
    { site: first, docType: 'plant', name: 'LOLER Excavator EX-14.pdf' },
    { site: first, docType: 'induction', name: 'Site induction briefing.pdf' },
    { site: first, docType: 'training', name: `CSCS Ann Lee expires ${day(400)}.pdf` },
    { site: first, docType: 'training', name: `First aid Ben Ashworth expires ${day(35)}.pdf` },
    { site: first, docType: 'variation', name: 'Variation V012 Extra dig.pdf' },
    { site: first, docType: 'delivery', name: 'Delivery POD-4471 Type 1 stone V012.pdf' },
    { site: first, name: 'Invoice 2291 V012 POD-4471.pdf' },
    { site: first, name: 'Site layout and welfare.pdf' },
    { site: first, folder: `${lighting}/RAMS`, name: 'Lamp replacement RAMS.pdf' },
    { site: first, folder: `${lighting}/QA`, name: 'Electrical test sheet.pdf' },
    { site: second, docType: 'rams', name: 'RAMS Deep drainage.pdf' },
    { site: second, docType: 'drawing', name: 'D-110 Drainage layout rev B.pdf' },
    { site: second, folder: `${jobPacksFolder}/Gate 2 sign repair/RAMS`, name: 'Sign repair RAMS.pdf' },
    { folder: 'Policies', name: 'Health and safety policy.pdf' },
  ];
  // The day offsets run from -1 for the first paper to -20 for the twentieth.
  for (const [position, paper] of papers.entries()) {
    fileDocument(demo, { ...paper, content: demoPaper(paper.name), updated: demo.inDays(-1 - position, position) });
  }
}
