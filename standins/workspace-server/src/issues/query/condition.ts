import type { Value } from '../../engine/database.ts'

/** A piece of SQL with its values. Whatever comes from outside stands in `values`, never in `sql`. */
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

/** An issue without a value passes "is not", which SQL's own NOT would refuse. */
export const not = (condition: Condition): Condition => sql(`(${condition.sql}) IS NOT TRUE`, ...condition.values)

/** One value is compared directly, so that an index serves the order behind it as well. */
export const oneOf = (column: string, values: readonly string[]): Condition =>
  values.length === 1
    ? sql(`${column} = ?`, values[0] ?? '')
    : sql(`${column} IN (SELECT value FROM json_each(?))`, JSON.stringify(values))
