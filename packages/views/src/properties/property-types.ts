import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { isFilterablePropertyType } from '@quorvel/core/properties/property-types.ts'

/** Of an archived property, and of one from a newer server, the value can only be taken away. */
export const isReadOnlyProperty = ({ archived, type }: Pick<Property, 'archived' | 'type'>): boolean =>
  archived || !isFilterablePropertyType(type)

export const MAX_OPTIONS = 50
export const MAX_ACTORS = 20
/** More options than these are searched rather than read. */
export const SEARCH_THRESHOLD = 7

export const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : [])

/** An empty list is no value. */
export const withToggled = (value: unknown, entry: string): unknown[] | undefined => {
  const list = listOf(value)
  const next = list.includes(entry) ? list.filter((other) => other !== entry) : [...list, entry]
  return next.length > 0 ? next : undefined
}
