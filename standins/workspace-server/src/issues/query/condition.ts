import type { Value } from '../../engine/database.ts'

/** An SQL condition with its parameters. User input must only be in `values`, never in `sql`. */
export interface Condition {
  sql: string
  values: Value[]
}

export const sql = (text: string, ...values: Value[]): Condition => ({ sql: text, values })

const joined = (conditions: Condition[], word: 'AND' | 'OR', none: string): Condition =>
  conditions.length === 0
    ? sql(none)
    : sql(
        conditions.map((condition) => `(${condition.sql})`).join(` ${word} `),
        ...conditions.flatMap(({ values }) => values),
      )

export const all = (conditions: Condition[]): Condition => joined(conditions, 'AND', 'TRUE')
export const any = (conditions: Condition[]): Condition => joined(conditions, 'OR', 'FALSE')

/** Includes issues without a value. With SQL's own NOT, a comparison with null would exclude them. */
export const not = (condition: Condition): Condition => sql(`(${condition.sql}) IS NOT TRUE`, ...condition.values)

/** Uses "=" for a single value, so that SQLite can also use the index for sorting. */
export const oneOf = (column: string, values: readonly string[]): Condition =>
  values.length === 1
    ? sql(`${column} = ?`, values[0] ?? '')
    : sql(`${column} IN (SELECT value FROM json_each(?))`, JSON.stringify(values))
