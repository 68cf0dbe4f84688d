import { mkdirSync } from 'node:fs';
import { dirname } from 'node:path';
import { DatabaseSync } from 'node:sqlite';

/** Records of every kind, kept as JSON, each belonging to one company. */

export type Saved<T> = T & { id: number };
type Match<T> = Partial<T> | ((record: Saved<T>) => boolean);

export interface Records<T> {
  /** In the order in which they were added. */
  all(match?: Match<T>): Saved<T>[];
  first(match: Match<T>): Saved<T> | undefined;
  get(id: number | string): Saved<T> | undefined;
  add(record: T): Saved<T>;
  /** Undefined when there is no such record. */
  change(id: number | string, changes: Partial<T>): Saved<T> | undefined;
  remove(id: number | string): boolean;
}

export interface Store {
  /** For `kind` alone: areas reach their records through its accessors. */
  untyped<T extends object>(kind: string, company?: string): Records<T>;
  /** The contents of files. A record holds the number, so that listing records never reads them. */
  bytes: { keep(content: Uint8Array): number; read(id: number): Uint8Array<ArrayBuffer> };
  /** Makes a group of changes one: all of them hold, or none. */
  together<R>(work: () => R): R;
  /** All that the one company has becomes the other's. */
  handOver(from: string, to: string): void;
  isEmpty(): boolean;
  close(): void;
}

/** Whose records are meant. A signed-in user's request is one, and so is the demonstration. */
export interface Reach {
  store: Store;
  company: string;
}

export interface Kind<T> {
  /** That company's records and no others. */
  (reach: Reach): Records<T>;
  /** The records of all companies. One that is added here needs a `company_id`. */
  everywhere(store: Store): Records<T>;
}

const kindNames = new Set<string>();

/** The one accessor of a kind of record. Two areas that chose the same name would share a table without knowing. */
export function kind<T extends object>(name: string): Kind<T> {
  if (kindNames.has(name)) throw new Error(`There are two kinds of record named "${name}"`);
  kindNames.add(name);
  return Object.assign(({ store, company }: Reach) => store.untyped<T>(name, company), {
    everywhere: (store: Store) => store.untyped<T>(name),
  });
}

/** For records that belong to no company, such as accounts and one-time codes. */
export function platformKind<T extends object>(name: string) {
  const recordsOf = kind<T>(name);
  return (store: Store) => recordsOf({ store, company: '' });
}

export function openStore(file = ':memory:'): Store {
  if (file !== ':memory:') mkdirSync(dirname(file), { recursive: true });
  const database = new DatabaseSync(file);
  database.exec(`
    PRAGMA journal_mode = WAL;
    PRAGMA synchronous = NORMAL;
    CREATE TABLE IF NOT EXISTS records (
      kind TEXT NOT NULL, id INTEGER NOT NULL, company TEXT NOT NULL, body TEXT NOT NULL, PRIMARY KEY (kind, id)
    ) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS records_of_company ON records (kind, company, id);
    CREATE TABLE IF NOT EXISTS bytes (id INTEGER PRIMARY KEY, content BLOB);
    CREATE TABLE IF NOT EXISTS last_ids (kind TEXT PRIMARY KEY, id INTEGER NOT NULL) WITHOUT ROWID;
  `);
  const everybodys = database.prepare('SELECT id, body FROM records WHERE kind = ? ORDER BY id');
  const companys = database.prepare('SELECT id, body FROM records WHERE kind = ? AND company = ? ORDER BY id');
  const one = database.prepare('SELECT id, company, body FROM records WHERE kind = ? AND id = ?');
  const insert = database.prepare('INSERT INTO records (kind, id, company, body) VALUES (?, ?, ?, ?)');
  // A record that names its company moves with that name.
  const update = database.prepare(`
    UPDATE records SET body = ?1, company = CASE json_extract(body, '$.company_id')
      WHEN company THEN coalesce(json_extract(?1, '$.company_id'), company) ELSE company END
    WHERE kind = ?2 AND id = ?3`);
  const remove = database.prepare('DELETE FROM records WHERE kind = ? AND id = ?');
  const keepBytes = database.prepare('INSERT INTO bytes (content) VALUES (?)');
  const readBytes = database.prepare('SELECT content FROM bytes WHERE id = ?');
  // A removed record's number is never given to another one: links to it must not lead elsewhere.
  const nextId = database.prepare(
    'INSERT INTO last_ids (kind, id) VALUES (?, 1) ON CONFLICT (kind) DO UPDATE SET id = id + 1 RETURNING id',
  );

  const read = <T>(row: Record<string, unknown>) =>
    ({ ...JSON.parse(String(row.body)), id: Number(row.id) }) as Saved<T>;

  const matches = <T>(record: Saved<T>, match: Match<T>) =>
    typeof match === 'function'
      ? match(record)
      : Object.entries(match).every(([field, value]) => record[field as keyof T] === value);

  function records<T extends object>(kind: string, company?: string): Records<T> {
    const all = (match?: Match<T>) => {
      const rows = company === undefined ? everybodys.all(kind) : companys.all(kind, company);
      const found = rows.map((row) => read<T>(row));
      return match ? found.filter((record) => matches(record, match)) : found;
    };
    const get = (id: number | string) => {
      const row = Number.isInteger(Number(id)) ? one.get(kind, Number(id)) : undefined;
      return row && (company === undefined || row.company === company) ? read<T>(row) : undefined;
    };
    return {
      all,
      get,
      first: (match) => all(match)[0],
      add(record) {
        const owner = company ?? (record as { company_id?: string }).company_id;
        if (owner === undefined) throw new Error(`A record of ${kind} needs a company`);
        const id = Number(nextId.get(kind)?.id);
        insert.run(kind, id, owner, JSON.stringify({ ...record, id: undefined }));
        return { ...record, id };
      },
      change(id, changes) {
        const record = get(id);
        if (!record) return undefined;
        const changed = { ...record, ...changes, id: record.id };
        update.run(JSON.stringify({ ...changed, id: undefined }), kind, record.id);
        return changed;
      },
      remove(id) {
        const record = get(id);
        if (record) remove.run(kind, record.id);
        return Boolean(record);
      },
    };
  }

  return {
    untyped: records,
    bytes: {
      keep: (content) => Number(keepBytes.run(content).lastInsertRowid),
      read: (id) => (readBytes.get(id)?.content ?? new Uint8Array()) as Uint8Array<ArrayBuffer>,
    },
    together(work) {
      database.exec('BEGIN');
      try {
        const result = work();
        database.exec('COMMIT');
        return result;
      } catch (error) {
        database.exec('ROLLBACK');
        throw error;
      }
    },
    handOver(from, to) {
      const body = `json_replace(body, '$.company_id', ?2)`;
      database.prepare(`UPDATE records SET company = ?2, body = ${body} WHERE company = ?1`).run(from, to);
    },
    isEmpty: () => !database.prepare('SELECT 1 FROM records LIMIT 1').get(),
    close: () => database.close(),
  };
}
