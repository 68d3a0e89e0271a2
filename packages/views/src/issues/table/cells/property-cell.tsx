/*
 * Shows an issue's value of a custom property inside a cell picker, whose popup props go on to the
 * editor that changes the value.
 */
import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { CustomPropertyValueEditor } from '../../../properties/custom-property-value-editor.tsx'
import { CustomPropertyValueDisplay } from '../../../properties/custom-property-value-display.tsx'
import type { TableViewMeta } from '../table-view-meta.ts'
import { CellPicker } from './cell-picker.tsx'

interface PropertyCellProps {
  issue: Issue
  property: Property
  meta: TableViewMeta
}

export function PropertyCell({ issue, property, meta }: PropertyCellProps) {
  // A stored null becomes undefined and counts as no value, while `false`, 0 and an empty text are
  // still displayed.
  const value = issue.properties?.[property.id] ?? undefined
  const shown = value === undefined ? undefined : <CustomPropertyValueDisplay property={property} value={value} />
  return (
    <CellPicker meta={meta} value={shown}>
      {(popup) => <CustomPropertyValueEditor issue={issue} property={property} {...popup} />}
    </CellPicker>
  )
}
