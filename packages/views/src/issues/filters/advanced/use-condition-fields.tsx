/*
 * Combines the page's filter dimensions with the workspace's custom properties into one set of
 * entries for the field menus. The properties come from a query, and only the filterable ones are
 * kept, both in the list and in `propertyById`. `describe` gives any field a name and an icon, so
 * that a stored condition can be drawn even if its field is in neither list.
 */
import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { type FilterDimension, isFilterDimension } from '@quorvel/core/issues/filters/dimensions.ts'
import {
  type FilterCondition,
  propertyFilterField,
  propertyIdOfField,
} from '@quorvel/core/issues/filters/filter-tree.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { propertyListOptions } from '@quorvel/core/properties/property-list.ts'
import { filterableProperties } from '@quorvel/core/properties/property-types.ts'
import { useQuery } from '@tanstack/react-query'
import { SlidersHorizontal } from 'lucide-react'
import { useMemo, type ReactNode } from 'react'
import { PropertyIcon } from '../../../properties/property-icon.tsx'
import { FILTER_FIELD_ICON, useFilterFieldLabels } from '../filter-fields.tsx'

export type ConditionField = FilterCondition['field']

export interface ConditionFieldEntry {
  field: ConditionField
  label: string
  icon: ReactNode
}

export interface ConditionFields {
  builtIn: readonly ConditionFieldEntry[]
  properties: readonly ConditionFieldEntry[]
  propertyById: ReadonlyMap<string, Property>
  /** Also describes fields that the page doesn't offer, and deleted properties. */
  describe: (field: ConditionField) => ConditionFieldEntry
}

/**
 * One shared array, because a `[]` written as the default would be new on each render and make the
 * memo below useless while there is no data.
 */
const noProperties: Property[] = []

/** Returns the fields for conditions: those of the page, followed by the workspace's custom properties. */
export function useConditionFields(fields: readonly FilterDimension[]): ConditionFields {
  const { t } = useT('issues')
  const labels = useFilterFieldLabels()
  const { data: known = noProperties } = useQuery(propertyListOptions(useWorkspaceId()))
  // `fields` is compared by identity, so a caller that passes a new array on each render causes a
  // new result each time.
  return useMemo(() => {
    const entryOf = (field: FilterDimension): ConditionFieldEntry => {
      const Icon = FILTER_FIELD_ICON[field]
      return { field, label: labels[field], icon: <Icon size={14} /> }
    }
    const filterable = filterableProperties(known)
    const properties = filterable.map((property) => ({
      field: propertyFilterField(property.id),
      label: property.name,
      icon: <PropertyIcon property={property} />,
    }))
    return {
      builtIn: fields.map(entryOf),
      properties,
      propertyById: new Map(filterable.map((property) => [property.id, property])),
      // Built-in fields are described even if they are missing from `fields`. Properties are
      // matched by id, and one that isn't found gets a general name and icon. That also happens
      // while the properties are loading.
      describe: (field) =>
        isFilterDimension(field)
          ? entryOf(field)
          : (properties.find((entry) => propertyIdOfField(entry.field) === propertyIdOfField(field)) ?? {
              field,
              label: t(($) => $.filters.advanced_unknown_property),
              icon: <SlidersHorizontal size={14} />,
            }),
    }
  }, [t, labels, known, fields])
}
