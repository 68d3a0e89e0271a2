import type { Call } from '../../engine/call.ts'
import type { Value } from '../../engine/database.ts'
import { catalogOf } from '../../families/statuses.ts'
import { properties } from '../properties.ts'
import { type Condition, sql } from './condition.ts'
import { pathOf } from './property.ts'

export interface Sort {
  field: string
  direction: 'asc' | 'desc'
}

interface Order {
  /** The SQL expression to sort by. Must not contain user input. */
  by: string
  /** Whether the value can be null. Issues without a value come last in both directions. */
  mayMiss: boolean
  sign: 'ASC' | 'DESC'
  issue: string
}

const plain = ['position', 'created_at', 'updated_at', 'number', 'last_activity_at']

export function orderOf(call: Call, { field, direction }: Sort, issue: string): Order {
  const sign = direction === 'desc' ? 'DESC' : 'ASC'
  const order = (by: string, mayMiss = false): Order => ({ by, mayMiss, sign, issue })
  if (plain.includes(field)) return order(`${issue}.${field}`)
  if (field === 'title') return order(`${issue}.title COLLATE NOCASE`)
  if (field === 'priority') return order(`${issue}.priority_rank`)
  if (field === 'start_date' || field === 'due_date') return order(`${issue}.${field}`, true)
  if (field === 'status') {
    const ranks = catalogOf(call.store, call.workspace.id).map(({ key }, rank) => `WHEN ${quoted(key)} THEN ${rank}`)
    return order(`CASE ${issue}.status ${ranks.join(' ')} ELSE 999 END`)
  }
  const property = properties.find(call.store, field.replace('property:', ''))
  if (property?.workspace_id !== call.workspace.id) return order(`${issue}.position`)
  const value = `${issue}.properties ->> ${quoted(pathOf(property.id))}`
  if (property.type !== 'select') return order(value, true)
  const ranks = (property.config.options ?? []).map(({ id }, rank) => `WHEN ${quoted(id)} THEN ${rank}`)
  return order(ranks.length > 0 ? `CASE ${value} ${ranks.join(' ')} END` : value, true)
}

/** For keys from this server's own tables. As parameters they would prevent SQLite from using an index. */
const quoted = (text: string) => `'${text.replaceAll("'", "''")}'`

/** Also sorts by id, so that the order is unambiguous and pages neither overlap nor have gaps. */
export const orderBy = ({ by, mayMiss, sign, issue }: Order): string =>
  `ORDER BY ${mayMiss ? `(${by}) IS NULL, ` : ''}${by} ${sign}, ${issue}.id ${sign}`

/** The condition for all issues after the last one of a page. */
export function after({ by, mayMiss, sign, issue }: Order, value: Value, id: string): Condition {
  const beyond = sign === 'ASC' ? '>' : '<'
  if (value === null) return sql(`(${by}) IS NULL AND ${issue}.id ${beyond} ?`, id)
  const next = sql(`(${by}, ${issue}.id) ${beyond} (?, ?)`, value, id)
  return mayMiss ? sql(`(${next.sql}) OR (${by}) IS NULL`, ...next.values) : next
}
