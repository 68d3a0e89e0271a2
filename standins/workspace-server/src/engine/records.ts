import type { Row, Value } from './database.ts'
import type { Store } from './store.ts'

/** The fields that all records have. Each kind adds its own. */
export interface Stored {
  id: string
  workspace_id?: string
  parent_id?: string
  /** The user to whom the record belongs. */
  owner_id?: string
  position?: number
  archived_at?: string
  revision: number
  created_at: string
  updated_at: string
  [field: string]: unknown
}

/** The storage of one kind of record. */
export interface Collection<T extends Stored = Stored> {
  /** The name that error messages use for a record. */
  noun: string
  find(store: Store, id: string): T | undefined
  insert(store: Store, record: T): void
  update(store: Store, record: T, held: T): void
  remove(store: Store, record: T): void
}

export interface Place {
  workspaceId?: string
  parentId?: string
  ownerId?: string
  archived?: boolean
}

export interface Records<T extends Stored = Stored> extends Collection<T> {
  kind: string
  list(store: Store, place?: Place): T[]
}

/**
 * The statements and `columnValues` both follow this order, so values and columns stay aligned.
 */
const columns = [
  'id',
  'workspace_id',
  'parent_id',
  'owner_id',
  'position',
  'archived_at',
  'revision',
  'created_at',
  'updated_at',
]

function toRecord(row: Row): unknown {
  const record = JSON.parse(String(row['document'])) as Record<string, unknown>
  // SQL null becomes an absent field, so optional fields read as undefined.
  for (const column of columns) if (row[column] !== null) record[column] = row[column]
  // 0 stands for "no position": `columnValues` writes it when the field is missing.
  if (record['position'] === 0) delete record['position']
  return record
}

const toDocument = (record: Stored): string =>
  JSON.stringify(Object.fromEntries(Object.entries(record).filter(([field]) => !columns.includes(field))))

/** Creates a collection that is stored in the shared table `records`. */
export function records<T extends Stored>(kind: string, noun = kind): Records<T> {
  return {
    kind,
    noun,
    // The kind is part of the condition, so the id of another kind's record finds nothing.
    find(store, id) {
      const row = store.db.get('SELECT * FROM records WHERE id = ? AND kind = ?', [id, kind])
      return row && (toRecord(row) as T)
    },
    list(store, { workspaceId, parentId, ownerId, archived } = {}) {
      const conditions = ['kind = ?']
      const values: Value[] = [kind]
      for (const [column, value] of [
        ['workspace_id', workspaceId],
        ['parent_id', parentId],
        ['owner_id', ownerId],
      ] as const) {
        if (value === undefined) continue
        conditions.push(`${column} = ?`)
        values.push(value)
      }
      // If `archived` is omitted, the list has both archived and other records.
      if (archived !== undefined) conditions.push(`archived_at IS ${archived ? 'NOT ' : ''}NULL`)
      return store.db
        .all(`SELECT * FROM records WHERE ${conditions.join(' AND ')} ORDER BY position, created_at, rowid`, values)
        .map((row) => toRecord(row) as T)
    },
    insert(store, record) {
      // One placeholder for the kind, nine for the columns and one for the document: 11 in all.
      store.db.run(
        `INSERT INTO records (kind, ${columns.join(', ')}, document) VALUES (?${', ?'.repeat(columns.length + 1)})`,
        [kind, ...columnValues(record), toDocument(record)],
      )
    },
    // Replaces the whole record, so a field missing from `record` is lost. Pass the held record
    // with the changes spread over it.
    update(store, record) {
      store.db.run(
        `UPDATE records SET ${columns.map((column) => `${column} = ?`).join(', ')}, document = ? WHERE id = ?`,
        [...columnValues(record), toDocument(record), record.id],
      )
    },
    remove: (store, record) => void store.db.run('DELETE FROM records WHERE id = ?', [record.id]),
  }
}

const columnValues = (record: Stored) =>
  columns.map((column) => (record[column] ?? (column === 'position' ? 0 : null)) as Value)
