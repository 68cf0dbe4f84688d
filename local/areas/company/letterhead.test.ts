import { expect, test } from 'vitest';
import { openBackend } from '../../backend.ts';
import { demoCompany, demoEmail } from '../../demo.ts';
import { userByEmail } from '../../people.ts';
import { textIn } from '../../reading.ts';
import { issueToken } from '../../tokens.ts';
import { driveFiles } from '../drive/records.ts';
import { sitesOf } from '../sites/records.ts';
import { brandings } from './records.ts';

const backend = await openBackend({ quiet: true });
const demo = { store: backend.store, company: demoCompany };
const site_id = sitesOf(demo).all()[0]!.site_id;
const company = 'Northgate Civils & Sons';
brandings(demo).change(brandings(demo).first({})!.id, { company_name: company });

async function ask(path: string, body?: object) {
  const token = issueToken(backend.store, userByEmail(backend.store, demoEmail('company_admin'))!);
  const headers = { Authorization: `Bearer ${token}` };
  const reply = await backend.fetch(
    new Request(`http://127.0.0.1/api/${path}`, {
      headers,
      ...(body && { method: 'POST', body: JSON.stringify(body) }),
    }),
  );
  expect(reply.status, path).toBe(200);
  return reply;
}

const namesAndShows = (pdf: Uint8Array) => {
  expect(textIn('paper.pdf', pdf)).toContain(company);
  expect(Buffer.from(pdf).toString('latin1')).toContain('/Subtype /Image');
};

test('the name and logo of the branding stand at the head of what the company hands out', async () => {
  await ask('safety/evidence-pack', { site_id });
  const pack = driveFiles(demo).first(({ name }) => name.startsWith('Evidence pack'))!;
  namesAndShows(backend.store.bytes.read(pack.content));

  const { mcr } = await (await ask('mcr/generate', { job_id: 'JOB001', month: '2026-01' })).json();
  namesAndShows(await (await ask(`mcr/${mcr.id}/pdf`)).bytes());

  const { preview } = await (await ask('rams-builder/generate', { site_id, scope: 'Lay kerbs' })).json();
  for (const html of [preview.rams_html, preview.toolbox_html]) {
    expect(html).toMatch(/<img src="data:image\/png;base64,[^"]+" alt="" height="56"><b>Northgate Civils &#38; Sons/);
  }
  const talk = await (await ask('safety/generate-briefing', { activity: 'Lay kerbs' })).json();
  expect(talk.briefing).toContain(company);
});
