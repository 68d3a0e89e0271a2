/** Matches issues without a value for the property. No option, actor or typed value reads like this. */
export const NO_PROPERTY_VALUE = '__none__'

export interface PropertyOperatorFilter {
  op: string
  value: string
}
/** A value to be equal to, or to be held against another way. */
export type PropertyFilterMember = string | PropertyOperatorFilter
/** By property id. Any member of a property is enough; all properties must hold. */
export type PropertyFilters = Record<string, PropertyFilterMember[]>

/** What each scalar type offers beyond "is". */
export const PROPERTY_FILTER_OPS_BY_TYPE: Record<string, readonly string[]> = {
  text: ['contains'],
  url: ['contains'],
  number: ['gt', 'gte', 'lt', 'lte'],
  date: ['before', 'after'],
}
export const PROPERTY_FILTER_OP_SYMBOLS: Record<string, string> = { gt: '>', gte: '≥', lt: '<', lte: '≤' }

const knownOperators = new Set(Object.values(PROPERTY_FILTER_OPS_BY_TYPE).flat())

/** The same for two members exactly when they mean the same. */
export const propertyFilterValueKey = (member: PropertyFilterMember): string =>
  typeof member === 'string' ? member : JSON.stringify([member.op, member.value])

const isMember = (value: unknown): value is PropertyFilterMember => {
  if (typeof value !== 'object' || value === null) return typeof value === 'string' && value !== ''
  const { op, value: text } = value as Partial<PropertyOperatorFilter>
  return typeof op === 'string' && knownOperators.has(op) && typeof text === 'string' && text !== ''
}

/** Reads stored members. What this build doesn't know is left out, and so is what repeats an earlier one. */
export function readPropertyMembers(stored: unknown): PropertyFilterMember[] {
  const byKey = new Map<string, PropertyFilterMember>()
  for (const member of Array.isArray(stored) ? stored.filter(isMember) : []) {
    const key = propertyFilterValueKey(member)
    if (!byKey.has(key)) byKey.set(key, member)
  }
  return [...byKey.values()]
}
