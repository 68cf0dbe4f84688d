/** Days as records write them: "2025-01-05". */

export const oneDay = 86_400_000;

export const utcDayOf = (time: number) => new Date(time).toISOString().slice(0, 10);
export const today = () => utcDayOf(Date.now());

/** The day by this machine's clock, which stands in for the site's. */
export const localDayOf = (time: string | Date) => new Date(time).toLocaleDateString('sv');
export const localToday = () => localDayOf(new Date());

/** The 30th of February is none. */
export const isDay = (text: string) => !Number.isNaN(Date.parse(text)) && utcDayOf(Date.parse(text)) === text;

/** For times that the screens show as they come. */
export const toTheSecond = (time: string) => time.replace(/\.\d+/, '');
