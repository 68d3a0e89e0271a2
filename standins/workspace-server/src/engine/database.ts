import { chmodSync, writeFileSync } from 'node:fs'
import Libsql from 'libsql'

export type Value = string | number | null | Uint8Array
export type Row = Record<string, Value>

export interface Database {
  all<T = Row>(sql: string, values?: readonly Value[]): T[]
  // oxlint-disable-next-line typescript/no-unnecessary-type-parameters -- declares the type of the row
  get<T = Row>(sql: string, values?: readonly Value[]): T | undefined
  run(sql: string, values?: readonly Value[]): number
  exec(sql: string): void
  /** If the work throws, all its changes are rolled back. A nested transaction rolls back only its own. */
  transaction<T>(work: () => T): T
  close(): void
}

/** The only file that uses the database library directly. */
export function openDatabase(file: string): Database {
  if (file !== ':memory:') restrictToOwner(file)
  const connection = new Libsql(file)
  connection.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL; PRAGMA cache_size = -65536')
  const statements = new Map<string, Libsql.Statement<Value[]>>()
  let depth = 0

  function prepared(sql: string) {
    let statement = statements.get(sql)
    if (!statement) {
      // Queries depend on the users' filters, so the number of different statements is unlimited.
      if (statements.size > 500) statements.clear()
      statement = connection.prepare<Value[]>(sql)
      statements.set(sql, statement)
    }
    return statement
  }

  return {
    all: <T>(sql: string, values: readonly Value[] = []) => prepared(sql).all(...values) as T[],
    // oxlint-disable-next-line typescript/no-unnecessary-type-parameters -- as above
    get<T>(sql: string, values: readonly Value[] = []) {
      const row = prepared(sql).get(...values)
      // The library adds timing information to single rows.
      if (row) Reflect.deleteProperty(row, '_metadata')
      return row as T | undefined
    },
    run: (sql, values = []) => prepared(sql).run(...values).changes,
    exec: (sql) => void connection.exec(sql),
    transaction(work) {
      const level = depth
      const mark = `level_${level}`
      connection.exec(level === 0 ? 'BEGIN IMMEDIATE' : `SAVEPOINT ${mark}`)
      depth = level + 1
      try {
        const result = work()
        connection.exec(level === 0 ? 'COMMIT' : `RELEASE ${mark}`)
        return result
      } catch (error) {
        connection.exec(level === 0 ? 'ROLLBACK' : `ROLLBACK TO ${mark}; RELEASE ${mark}`)
        throw error
      } finally {
        depth = level
      }
    },
    close() {
      statements.clear()
      connection.close()
    },
  }
}

/**
 * Makes the file inaccessible to other users, because it contains the key that signs session tokens. Call it before
 * SQLite opens the file: the files that SQLite creates beside it get the same permissions.
 */
function restrictToOwner(file: string): void {
  writeFileSync(file, '', { flag: 'a', mode: 0o600 })
  chmodSync(file, 0o600) // the file may be from an earlier version, which didn't restrict it
}
