/*
 * Shows the value of one custom property of an issue in a table cell, or the shared empty value
 * when the issue has none.
 */
import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { CustomPropertyValueDisplay } from '../../bits/custom-property-value-display.tsx'
import type { TableViewMeta } from '../table-view-meta.ts'
import { EmptyValue } from './cell-picker.tsx'

interface PropertyCellProps {
  issue: Issue
  property: Property
  meta: TableViewMeta
}

// placeholder: the value can be changed where it stands
export function PropertyCell({ issue, property, meta }: PropertyCellProps) {
  const value = issue.properties?.[property.id]
  // Only undefined and null count as empty. A 0, false or empty text is a value and goes on to the
  // display.
  if (value === undefined || value === null) return <EmptyValue meta={meta} />
  return (
    <span className="flex min-w-0 items-center">
      <CustomPropertyValueDisplay property={property} value={value} />
    </span>
  )
}
