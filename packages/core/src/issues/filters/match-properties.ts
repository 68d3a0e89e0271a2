/*
 * Decides whether an issue's custom property values satisfy a filter keyed by property id. Every
 * property that has members in the filter must pass, and one matching member is enough for it. A
 * property without a value passes only through the member for missing values. A held value is
 * tested by equality against plain strings and by comparison against members with an operator.
 */
import type { Issue } from '../../types/issue.ts'
import {
  NO_PROPERTY_VALUE,
  type PropertyFilterMember,
  type PropertyFilters,
  type PropertyOperatorFilter,
} from './property-filter.ts'

export const issueMatchesPropertyFilters = (
  { properties = {} }: Pick<Issue, 'properties'>,
  filters?: PropertyFilters,
) =>
  Object.entries(filters ?? {}).every(
    ([id, members]) =>
      members.length === 0 || (properties[id] === undefined ? isMissing(members) : holds(properties[id], members)),
  )

const isMissing = (members: PropertyFilterMember[]) => members.includes(NO_PROPERTY_VALUE)

/** Whether a property's value matches one of the filter's members. A list matches if one of its values does. */
const holds = (value: unknown, members: PropertyFilterMember[]) =>
  [value].flat().some((held) =>
    members.some((member) => {
      // A property that holds something never matches the member for missing values, even if its
      // text happens to be the same.
      if (member === NO_PROPERTY_VALUE) return false
      return typeof member === 'string' ? equals(held, member) : issueValueMatchesOperator(held, member)
    }),
  )

function equals(held: unknown, text: string): boolean {
  if (typeof held === 'number') return held === numberIn(text)
  return typeof held === 'boolean' ? String(held) === text : held === text
}

/**
 * `Number('')` is 0, so blank text would otherwise match a held 0. NaN makes equality and every
 * comparison false.
 */
const numberIn = (text: string) => (text.trim() === '' ? Number.NaN : Number(text))

const comparisons: Record<string, <T extends string | number>(held: T, value: T) => boolean> = {
  gt: (held, value) => held > value,
  gte: (held, value) => held >= value,
  lt: (held, value) => held < value,
  lte: (held, value) => held <= value,
  after: (held, value) => held > value,
  before: (held, value) => held < value,
}

/** Numbers are compared as numbers. Dates are compared as strings, which gives the right order. */
export function issueValueMatchesOperator(held: unknown, { op, value }: PropertyOperatorFilter): boolean {
  if (op === 'contains') return typeof held === 'string' && held.toLowerCase().includes(value.toLowerCase())
  const compare = comparisons[op]
  if (!compare) return false
  // A held 10 with `gt` and '9' is tested as 10 > 9. Compared as text, '10' would come before '9'.
  if (typeof held === 'number') return compare(held, numberIn(value))
  return typeof held === 'string' && compare(held, value)
}
