/** By their decimals. Making one takes far longer than using it, and a statement has many amounts. */
const formats: Intl.NumberFormat[] = [];

/** An amount kept in pence, as pounds: 125000 is "£1,250". An absent amount is nothing, one that is no number a dash. */
export function formatGBPFromPence(pence: unknown, decimals = 0): string {
  const amount = Number(pence ?? 0);
  if (!Number.isFinite(amount)) return '—';
  formats[decimals] ??= new Intl.NumberFormat('en-GB', {
    style: 'currency',
    currency: 'GBP',
    minimumFractionDigits: decimals,
    maximumFractionDigits: decimals,
  });
  return formats[decimals].format(amount / 100);
}

/** An amount kept in pounds: 1250.4 is "£1,250". One that is absent or no number is a dash. */
export const moneyGBP = (pounds: unknown, decimals = 0) =>
  pounds === undefined || pounds === null || pounds === '' ? '—' : formatGBPFromPence(Number(pounds) * 100, decimals);
