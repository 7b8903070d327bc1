import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const SAVE_DELAY_MS = 500;

type Key = number | string;

interface Snapshot {
  counters: Record<string, number>;
  tables: Record<string, [Key, unknown][]>;
}

/**
 * All data of the service, as named tables in memory. With a folder, the data survive a restart: they are written
 * before a change is confirmed, and soon after any other change. Each resource has its own tables.
 */
export class State {
  private readonly tables = new Map<string, Map<Key, unknown>>();
  private counters: Record<string, number> = {};
  private timer: NodeJS.Timeout | undefined;
  private saving: Promise<void> | undefined;

  constructor(private readonly folder: string | null) {
    if (!folder) return;
    mkdirSync(folder, { recursive: true });
    const snapshot = readSnapshot(this.file(folder));
    if (!snapshot) return;
    this.counters = snapshot.counters;
    for (const [name, rows] of Object.entries(snapshot.tables)) this.tables.set(name, new Map(rows));
  }

  /** The table with this name, created on first use. Rows must be plain JSON. */
  table<K extends Key, Row>(name: string): Map<K, Row> {
    let table = this.tables.get(name);
    if (!table) this.tables.set(name, (table = new Map()));
    return table as Map<K, Row>;
  }

  /** The next id of a kind. Ids only grow and are never used again. */
  nextId(kind: string): number {
    const id = (this.counters[kind] ?? 0) + 1;
    this.counters[kind] = id;
    return id;
  }

  /** Makes sure that later ids of this kind are greater. */
  reserveId(kind: string, id: number): void {
    this.counters[kind] = Math.max(this.counters[kind] ?? 0, id);
  }

  /** Whether any row contains this text. */
  mentions(text: string): boolean {
    for (const table of this.tables.values()) {
      for (const row of table.values()) if (JSON.stringify(row)?.includes(text)) return true;
    }
    return false;
  }

  /** To be called after changes outside of a request or socket event. Those save automatically. */
  changed(): void {
    if (!this.folder || this.timer) return;
    this.timer = setTimeout(() => this.save(), SAVE_DELAY_MS);
  }

  /** Resolves when the current data are on the disk. Calls at the same moment share one write. */
  saved(): Promise<void> {
    if (!this.folder) return Promise.resolve();
    this.saving ??= new Promise((resolve, reject) => {
      setImmediate(() => {
        this.saving = undefined;
        try {
          resolve(this.save());
        } catch (error) {
          reject(error);
        }
      });
    });
    return this.saving;
  }

  save(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    if (!this.folder) return;
    const snapshot: Snapshot = { counters: this.counters, tables: {} };
    for (const [name, rows] of this.tables) snapshot.tables[name] = [...rows];
    const file = this.file(this.folder);
    writeFileSync(`${file}.new`, JSON.stringify(snapshot), { mode: 0o600 });
    renameSync(`${file}.new`, file);
  }

  private file(folder: string): string {
    return join(folder, 'state.json');
  }
}

function readSnapshot(file: string): Snapshot | undefined {
  let text: string;
  try {
    text = readFileSync(file, 'utf8');
  } catch {
    return undefined; // the first start in this folder
  }
  return JSON.parse(text) as Snapshot;
}
