import Libsql from 'libsql'

export type Value = string | number | null | Uint8Array
export type Row = Record<string, Value>

export interface Database {
  all<T = Row>(sql: string, values?: readonly Value[]): T[]
  // oxlint-disable-next-line typescript/no-unnecessary-type-parameters -- says what the row holds
  get<T = Row>(sql: string, values?: readonly Value[]): T | undefined
  run(sql: string, values?: readonly Value[]): number
  exec(sql: string): void
  /** All or nothing. Inside another transaction only the inner part is undone when it fails. */
  transaction<T>(work: () => T): T
  close(): void
}

/** The only place that knows which database library this is. */
export function openDatabase(file: string): Database {
  const connection = new Libsql(file)
  connection.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL; PRAGMA cache_size = -65536')
  const statements = new Map<string, Libsql.Statement<Value[]>>()
  let depth = 0

  function prepared(sql: string) {
    let statement = statements.get(sql)
    if (!statement) {
      // Queries are put together from what people filter by, so their number has no natural end.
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
      // The library adds its timing to a single row, though not to a list of rows.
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
