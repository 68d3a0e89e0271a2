/*
 * Turns a stored value of a custom property filter into the text that is shown for it. The none
 * value and conditions with an operator are handled first, because their text doesn't depend on
 * the property's type. What remains is a plain value, whose meaning the type decides: an actor, a
 * checkbox state, literal text or the id of an option.
 */
import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { parseActorValue } from '@quorvel/core/issues/filters/actor-value.ts'
import {
  NO_PROPERTY_VALUE,
  PROPERTY_FILTER_OP_SYMBOLS,
  type PropertyFilterMember,
} from '@quorvel/core/issues/filters/property-filter.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  isActorPropertyType,
  isListPropertyType,
  isScalarPropertyType,
} from '@quorvel/core/properties/property-types.ts'
import type { ActorRef } from '@quorvel/core/types/actor.ts'
import { useCallback } from 'react'

/**
 * Operators that are shown as a translated phrase around the value. For others the lookup gives
 * undefined, and the symbol, or else the operator itself, is put before the value.
 */
const OPERATOR_PHRASE = { contains: 'chip_op_contains', before: 'chip_op_before', after: 'chip_op_after' } as const

export type PropertyValueName = (
  property: Pick<Property, 'type' | 'config'>,
  member: PropertyFilterMember,
) => string | undefined

/** Returns a function that names the values of property filters. It returns undefined for deleted options and people. */
export function usePropertyValueName(actorName: (actor: ActorRef) => string | undefined): PropertyValueName {
  const { t } = useT('issues')
  return useCallback(
    ({ type, config }, member) => {
      if (member === NO_PROPERTY_VALUE) return t(($) => $.pickers.custom_property.none)
      if (typeof member === 'object') {
        const { op, value } = member
        const phrase = OPERATOR_PHRASE[op as keyof typeof OPERATOR_PHRASE]
        if (phrase) return t(($) => $.filters[phrase], { value })
        return `${PROPERTY_FILTER_OP_SYMBOLS[op] ?? op} ${value}`
      }
      if (isActorPropertyType(type)) {
        const actor = parseActorValue(member)
        return actor ? actorName(actor) : undefined
      }
      // Anything other than 'true' gets the label for false.
      if (type === 'checkbox')
        return member === 'true'
          ? t(($) => $.pickers.custom_property.true_label)
          : t(($) => $.pickers.custom_property.false_label)
      // Scalar and list values are their own names, so they are shown as stored and are never
      // undefined.
      if (isScalarPropertyType(type) || isListPropertyType(type)) return member
      // The other types store the id of an option, so renaming an option changes this text without
      // changing the filter.
      return config.options.find(({ id }) => id === member)?.name
    },
    [t, actorName],
  )
}
