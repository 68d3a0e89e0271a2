import type { Property } from '../api/endpoints/catalog.ts'

/** Types with one typed value, which filters can compare in several ways. */
const SCALAR = ['text', 'number', 'date', 'url']
/** Types with several typed values. */
const LIST = ['multi_text', 'multi_url']
const ACTOR = ['actor', 'multi_actor']
const FILTERABLE = [...SCALAR, ...LIST, ...ACTOR, 'select', 'multi_select', 'checkbox']

export const isScalarPropertyType = (type: string): boolean => SCALAR.includes(type)
export const isListPropertyType = (type: string): boolean => LIST.includes(type)
export const isActorPropertyType = (type: string): boolean => ACTOR.includes(type)
/** Whether this version knows the property type and can filter by it. */
export const isFilterablePropertyType = (type: string): boolean => FILTERABLE.includes(type)

export const filterableProperties = (properties: readonly Property[]): Property[] =>
  properties.filter(({ type }) => isFilterablePropertyType(type))
