/** Matches issues without a value for the property. Can't be confused with an option, actor or typed value. */
export const NO_PROPERTY_VALUE = '__none__'

export interface PropertyOperatorFilter {
  op: string
  value: string
}
/** An exact value, or a value with another operator. */
export type PropertyFilterMember = string | PropertyOperatorFilter
/** By property id. An issue must match any member of each property. */
export type PropertyFilters = Record<string, PropertyFilterMember[]>

/** The additional operators of each scalar type, besides "is". */
export const PROPERTY_FILTER_OPS_BY_TYPE: Record<string, readonly string[]> = {
  text: ['contains'],
  url: ['contains'],
  number: ['gt', 'gte', 'lt', 'lte'],
  date: ['before', 'after'],
}
export const PROPERTY_FILTER_OP_SYMBOLS: Record<string, string> = { gt: '>', gte: '≥', lt: '<', lte: '≤' }

const knownOperators = new Set(Object.values(PROPERTY_FILTER_OPS_BY_TYPE).flat())

/** A key for comparing members. Members with the same meaning have equal keys. */
export const propertyFilterValueKey = (member: PropertyFilterMember): string =>
  typeof member === 'string' ? member : JSON.stringify([member.op, member.value])

const isMember = (value: unknown): value is PropertyFilterMember => {
  if (typeof value !== 'object' || value === null) return typeof value === 'string' && value !== ''
  const { op, value: text } = value as Partial<PropertyOperatorFilter>
  return typeof op === 'string' && knownOperators.has(op) && typeof text === 'string' && text !== ''
}

/** Reads stored members. Unknown and duplicate ones are dropped. */
export function readPropertyMembers(stored: unknown): PropertyFilterMember[] {
  const byKey = new Map<string, PropertyFilterMember>()
  for (const member of Array.isArray(stored) ? stored.filter(isMember) : []) {
    const key = propertyFilterValueKey(member)
    if (!byKey.has(key)) byKey.set(key, member)
  }
  return [...byKey.values()]
}
