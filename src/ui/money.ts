/** An amount kept in pence, as pounds: 125000 is "£1,250". An absent amount is nothing, one that is no number a dash. */
export function formatGBPFromPence(pence: unknown, decimals = 0): string {
  const amount = Number(pence ?? 0);
  if (!Number.isFinite(amount)) return '—';
  return (amount / 100).toLocaleString('en-GB', {
    style: 'currency',
    currency: 'GBP',
    minimumFractionDigits: decimals,
    maximumFractionDigits: decimals,
  });
}

/** An amount kept in pounds: 1250.4 is "£1,250". One that is absent or no number is a dash. */
export const moneyGBP = (pounds: unknown, decimals = 0) =>
  pounds === undefined || pounds === null || pounds === '' ? '—' : formatGBPFromPence(Number(pounds) * 100, decimals);
