/*
 * Turns the filter on one custom property into an SQL condition over the JSON in an issue's
 * properties column. Plain strings test for equality, objects with an op compare or search, and a
 * single matching member is enough. Values travel as bound parameters, while the column alias and
 * the comparison sign are written into the SQL text.
 */
import { any, type Condition, sql } from './condition.ts'

/** The filter value for "no value". No option has this id. */
export const noPropertyValue = '__none__'

export type PropertyMember = string | { op: string; value: string }

const comparisons: Record<string, string> = {
  '=': '=',
  eq: '=',
  '!=': '<>',
  ne: '<>',
  '>': '>',
  gt: '>',
  after: '>',
  '>=': '>=',
  gte: '>=',
  '<': '<',
  lt: '<',
  before: '<',
  '<=': '<=',
  lte: '<=',
}

/**
 * Quoting the id keeps it a single key: a.b gives $."a.b", not a key b inside a.
 */
export const pathOf = (propertyId: string): string => `$.${JSON.stringify(propertyId)}`

/** Matches issues that have any of the values. For a property with several values, one match is enough. */
export function propertyCondition(issue: string, propertyId: string, members: PropertyMember[]): Condition {
  const path = pathOf(propertyId)
  const has = (match: Condition) =>
    sql(`EXISTS (SELECT 1 FROM json_each(${issue}.properties, ?) held WHERE ${match.sql})`, path, ...match.values)
  return any(
    members.map((member) => {
      if (member === noPropertyValue) return sql(`json_type(${issue}.properties, ?) IS NULL`, path)
      return has(typeof member === 'string' ? equals(member) : matches(member))
    }),
  )
}

/**
 * Number('') is 0, so blank text has to become null first. A bound null makes the numeric
 * comparison unknown, and that branch doesn't match.
 */
const numberIn = (text: string) => (text.trim() === '' ? null : Number.isFinite(Number(text)) ? Number(text) : null)

const equals = (text: string): Condition =>
  sql(
    `(held.type = 'text' AND held.value = ?) OR (held.type IN ('integer', 'real') AND held.value = ?) OR held.type = ?`,
    text,
    numberIn(text),
    text === 'true' || text === 'false' ? text : '',
  )

function matches({ op, value }: { op: string; value: string }): Condition {
  if (op === 'contains') return sql(`held.type = 'text' AND instr(lower(held.value), lower(?)) > 0`, value)
  const comparison = comparisons[op]
  // An unknown operator matches no issue instead of dropping the filter.
  if (!comparison) return sql('FALSE')
  return sql(
    `(held.type = 'text' AND held.value ${comparison} ?) OR (held.type IN ('integer', 'real') AND held.value ${comparison} ?)`,
    value,
    numberIn(value),
  )
}
