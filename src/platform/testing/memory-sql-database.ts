/*
 * Runs SQL in a fresh sql.js database held in memory and wraps its synchronous calls in promises,
 * so code written for the phone's database meets real SQL without a file on disk.
 */
import initSqlJs from 'sql.js';
import type { SqlDatabase, SqlValue } from '../phone/sql-database';

/** A real SQLite database in memory, with the interface of the phone's database. */
export async function openMemorySqlDatabase(): Promise<SqlDatabase> {
  const { Database } = await initSqlJs();
  const database = new Database();

  return {
    run: async (sql, values) => void database.run(sql, values),
    async query<Row extends Record<string, SqlValue>>(sql: string, values?: SqlValue[]) {
      const statement = database.prepare(sql, values);
      const rows: Row[] = [];
      while (statement.step()) rows.push(statement.getAsObject() as Row);
      statement.free();
      return rows;
    },
    async transaction(statements) {
      database.run('BEGIN');
      try {
        for (const { sql, values } of statements) database.run(sql, values);
        database.run('COMMIT');
      } catch (error) {
        // Undoes the statements that ran before the failing one. The rethrow then tells the caller
        // that nothing was written.
        database.run('ROLLBACK');
        throw error;
      }
    },
    close: async () => database.close(),
  };
}
