/*
 * Runs redacted on a filled record with privacy mode off and on, and on an empty record with it
 * on. Turning the whole result into JSON text lets one pattern search all its fields at once,
 * while the exact checks cover fallbacks and sums.
 */
import { expect, test } from 'vitest';
import { redacted } from './redaction.ts';

const member = { name: 'Ann Lee', email: 'ann@pike.example', mobile: '07700 900001', role: 'Foreman' };
const record = {
  company_info: { companyReg: '0998877', addressLine1: '1 Mill Lane', county: 'Kent', postCode: 'ME1 1AA' },
  team_members: [member, member, member],
  financial_details: {
    bankName: 'Tide Bank',
    sortCode: '11-22-33',
    accountNumber: '87654321',
    accountsEmail: 'pay@pike.example',
    vatNumber: 'GB42',
  },
  insurance: { provider: 'Harbour Mutual', publicLiability: '5,000,000', employersLiability: 0 },
};

test('people and the account number are never shown', () => {
  const shown = redacted(record, false);
  expect(JSON.stringify(shown)).not.toMatch(/Ann|pike|900001|8765/);
  expect(shown.financial).toMatchObject({
    'Bank:': 'Tide Bank',
    'Account Holder:': 'N/A',
    'Account Number:': '****4321',
  });
  // The typed '5,000,000' comes back grouped by the running locale, so the expected text is built
  // the same way. A cover of 0 counts as none.
  expect(Object.values(shown.insurance)).toEqual(['Harbour Mutual', `£${(5e6).toLocaleString()}`, 'N/A']);
  // Three members leave 2 beyond the one in the base price: 149 + 2 × 10 = 169.
  expect(shown.cost).toContain('2 additional users) = £169/month');
});

test('privacy mode hides the company too', () => {
  expect(JSON.stringify(redacted(record, true))).not.toMatch(/0998877|Mill|Tide|11-22|GB42|Harbour/);
  // With nothing recorded, a plain field falls back to empty text in privacy mode, but a field
  // that names its own fallback keeps it.
  const { company, financial, cost } = redacted({}, true);
  expect([company['Company Reg:'], company['Address:'], financial['VAT Number:']]).toEqual(['', 'N/A', 'Not provided']);
  expect(cost).toContain('0 additional users) = £149/month');
});
