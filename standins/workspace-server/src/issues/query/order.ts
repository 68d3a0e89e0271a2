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
  /** What is compared, without values from outside. */
  by: string
  /** Issues without a value come last in both directions. */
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

/** For values of this server's own catalogs, which an ORDER BY cannot take as parameters in an index-friendly way. */
const quoted = (text: string) => `'${text.replaceAll("'", "''")}'`

/** Ends with the id in the same direction, so that no two issues are equal and pages neither overlap nor leave gaps. */
export const orderBy = ({ by, mayMiss, sign, issue }: Order): string =>
  `ORDER BY ${mayMiss ? `(${by}) IS NULL, ` : ''}${by} ${sign}, ${issue}.id ${sign}`

/** What comes after the last issue of a page. */
export function after({ by, mayMiss, sign, issue }: Order, value: Value, id: string): Condition {
  const beyond = sign === 'ASC' ? '>' : '<'
  if (value === null) return sql(`(${by}) IS NULL AND ${issue}.id ${beyond} ?`, id)
  const next = sql(`(${by}, ${issue}.id) ${beyond} (?, ?)`, value, id)
  return mayMiss ? sql(`(${next.sql}) OR (${by}) IS NULL`, ...next.values) : next
}
