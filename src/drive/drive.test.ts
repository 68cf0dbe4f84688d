import { expect, test } from 'vitest';
import { getFileIcon, relativeFolderOf, withoutSiteFolder } from './records.ts';
import { aiAudit, generateHandoverPack, isoAudit, organiseToISO, trainingExpiry } from './site-tools.ts';

test.each([
  ['ACME/2001-Main Site/RAMS/Old', '2001', 'Main Site', 'RAMS/Old'],
  ['ACME/2001-Main Site/RAMS', '', '', '2001-Main Site/RAMS'],
  ['ACME/2001-Main Site', '2001', 'Main Site', ''],
  ['ACME\\2001-Main Site\\RAMS', '2001', 'Main Site', 'RAMS'],
  ['ACME/2001-Unit 4/5/RAMS', '2001', 'Unit 4/5', 'RAMS'],
  ['ACME/2001-Unit 4-5/2001-Survey', '2001', 'Unit 4/5', '2001-Survey'],
  ['ACME/NO-1001-New name/RAMS', 'NO/1001', 'Old name', 'RAMS'],
  ['ACME/2001-New name/RAMS', '2001', 'Old name', 'RAMS'],
  ['ACME/../a..b/./..c', '', '', 'a..b/..c'],
])('%s, seen from the site "%s" named "%s", is the folder "%s"', (path, siteId, siteName, folder) => {
  expect(relativeFolderOf(path, { companyId: 'ACME', siteId, siteName })).toBe(folder);
});

test.each([
  ['2001-Main Site/RAMS', 'RAMS'],
  ['2001-Survey', '2001-Survey'],
  ['2001-Main Site 2/RAMS', '2001-Main Site 2/RAMS'],
])('the folder "%s", typed at the site "2001-Main Site", is its "%s"', (typed, folder) => {
  expect(withoutSiteFolder(typed, { siteId: '2001', siteName: 'Main Site' })).toBe(folder);
});

test('a type follows the last ending, in any case', () => {
  expect(['photo.JPG', 'report', 'plan.pdf.zip'].map(getFileIcon)).toEqual(['IMG', 'FILE', 'ZIP']);
});

test.each([
  [organiseToISO, { moved: 4, failed: 2 }, 'X Organised with errors (moved 4, failed 2, unknown 0)', 'bad'],
  [isoAudit, {}, 'OK ISO audit: nothing missing in key folders', 'good'],
  [aiAudit, { moved: [1], planned: [1, 2], errors: [2] }, 'AI audit: moved 1/2 with 1 errors', 'warn'],
  [aiAudit, { moved: 3 }, 'OK AI audit: moved 0 misfiled items', undefined],
  [trainingExpiry, { expiring_count: 2 }, 'Training expiring soon: 2 (unknown 0)', 'warn'],
  [trainingExpiry, { unknown_count: 2 }, 'OK No training expiring in 60 days (unknown 2)', 'good'],
  [generateHandoverPack, { ok: true }, undefined, undefined],
])('a tool tells what its reply means (%#)', (tool, reply, text, tone) => {
  const result = tool.result(reply);
  expect([result?.text, result?.tone]).toEqual([text, tone]);
});
