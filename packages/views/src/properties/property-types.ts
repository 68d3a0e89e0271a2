import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { isFilterablePropertyType } from '@quorvel/core/properties/property-types.ts'
import type { SharedState } from '../pickers/state-box.tsx'

/** True for archived properties and unknown types. Their values can only be cleared. */
export const isReadOnlyProperty = ({ archived, type }: Pick<Property, 'archived' | 'type'>): boolean =>
  archived || !isFilterablePropertyType(type)

const TYPED = ['text', 'number', 'url', 'multi_text', 'multi_url']

/** Whether people type the property's value instead of choosing it. Its editor keeps a text that can't be saved. */
export const isTypedProperty = (property: Pick<Property, 'archived' | 'type'>): boolean =>
  TYPED.includes(property.type) && !isReadOnlyProperty(property)

export const MAX_OPTIONS = 50
export const MAX_ACTORS = 20
/** Pickers with more options get a search field. */
export const SEARCH_THRESHOLD = 7

export const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : [])

/** The picker's checkbox for an entry of several issues. `partly` has the entries that only some of them have. */
export const sharedState = (value: unknown, partly: readonly unknown[], entry: string): SharedState =>
  listOf(value).includes(entry) ? 'all' : partly.includes(entry) ? 'some' : 'none'

/** Returns undefined instead of an empty list, because that clears the value. */
export const withToggled = (value: unknown, entry: string): unknown[] | undefined => {
  const list = listOf(value)
  const next = list.includes(entry) ? list.filter((other) => other !== entry) : [...list, entry]
  return next.length > 0 ? next : undefined
}
