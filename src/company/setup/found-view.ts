/*
 * Draws a card for each of the three imported lists, with the number of rows in its title and a
 * table below when there are any.
 */
import { html } from 'lit-html';
import { asRecord, asText } from '../../runtime/text.ts';
import { recordTable } from '../../ui/table.ts';
import type { CompanyDataExtract } from '../records.ts';

const tables = [
  { list: 'employees', title: '👥 Employees Found', headings: ['Name', 'Phone', 'Email', 'Role'] },
  { list: 'clients', title: '🏢 Clients Found', headings: ['Company', 'Contact', 'Phone', 'Email'] },
  {
    list: 'subcontractors',
    title: '🔧 Subcontractors Found',
    headings: ['Company', 'Contact', 'Phone', 'Email', 'Trade'],
  },
] as const;

export const foundTables = (extracted: CompanyDataExtract) =>
  tables.map((table) => foundTable(table, extracted[table.list]));

function foundTable({ list, title, headings }: (typeof tables)[number], rows: object[]) {
  const columns = headings.map((heading) => ({
    heading,
    // The heading doubles as the field name: 'Phone' reads `phone`. A heading worded differently
    // from its field would find no value.
    cell: (row: object) => asText(asRecord(row)[heading.toLowerCase()]),
  }));
  return html`<section class="bv-card">
    <div class="bv-cardHeader"><h3>${title} (${rows.length})</h3></div>
    ${rows.length > 0 ? recordTable({ label: list, columns, rows }) : ''}
  </section>`;
}
