/** A weak signal must not hold up the save itself for long. */
const patienceForRecord = 10_000;

/**
 * A record is saved with all its fields, also those that nobody touched here. A colleague may have changed these since
 * the screen was drawn: so the record is read anew, and what was touched is laid over it.
 * One that cannot be read is saved as it stands here.
 */
export async function freshFields<Fields extends object>(
  entered: Fields,
  held: Partial<Fields>,
  read: () => Promise<Partial<Fields> | undefined>,
): Promise<Fields> {
  const gaveUp = new Promise<undefined>((resolve) => setTimeout(resolve, patienceForRecord));
  const latest = await Promise.race([read(), gaveUp]).catch(() => undefined);
  const isTouched = (name: keyof Fields) => JSON.stringify(entered[name]) !== JSON.stringify(held[name]);
  const fields = { ...entered };
  for (const name of Object.keys(entered) as (keyof Fields)[]) {
    if (latest?.[name] !== undefined && !isTouched(name)) fields[name] = latest[name] as Fields[typeof name];
  }
  return fields;
}
