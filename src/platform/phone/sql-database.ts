import { isNativeApp } from '../app-kind';
import { loadShellPlugins } from './shell';

export type SqlValue = string | number | null;

export interface SqlStatement {
  sql: string;
  values?: SqlValue[];
}

export interface SqlDatabase {
  run(sql: string, values?: SqlValue[]): Promise<void>;
  query<Row extends Record<string, SqlValue>>(sql: string, values?: SqlValue[]): Promise<Row[]>;
  /** Runs all statements. If one fails, none takes effect. */
  transaction(statements: SqlStatement[]): Promise<void>;
  close(): Promise<void>;
}

/** Opens a database of the phone shell. Fails in a browser, which uses IndexedDB instead. */
export async function openSqlDatabase(name: string): Promise<SqlDatabase> {
  if (!isNativeApp()) throw new Error('SQL database unavailable');
  const { SqlStore } = await loadShellPlugins();
  await SqlStore.open({ name });
  return {
    run: (sql, values) => SqlStore.execute({ name, statements: [{ sql, values }] }),
    query: async <Row extends Record<string, SqlValue>>(sql: string, values?: SqlValue[]) =>
      (await SqlStore.query({ name, sql, values })).rows as Row[],
    transaction: (statements) => SqlStore.execute({ name, statements }),
    close: () => SqlStore.close({ name }),
  };
}
