export const twoDigits = (number: number) => String(number).padStart(2, '0');

/** The day as it is on this device, as date fields and records write it: "2025-01-05". */
export const localDay = (day: Date) =>
  `${day.getFullYear()}-${twoDigits(day.getMonth() + 1)}-${twoDigits(day.getDate())}`;
