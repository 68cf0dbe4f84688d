/** A weak signal must not hold up the save itself for long. */
const patienceForRecord = 10_000;

/** By what a screen holds: the fields that it has sent with other values. */
const touchedBefore = new WeakMap<object, Set<unknown>>();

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
  const touched = touchedBefore.get(held) ?? new Set();
  // An earlier save may have arrived without an answer: whoever then puts the first value back means it.
  touchedBefore.set(held, touched);
  const fields = { ...entered };
  for (const name of Object.keys(entered) as (keyof Fields)[]) {
    if (JSON.stringify(entered[name]) !== JSON.stringify(held[name])) touched.add(name);
    if (latest?.[name] !== undefined && !touched.has(name)) fields[name] = latest[name] as Fields[typeof name];
  }
  return fields;
}
