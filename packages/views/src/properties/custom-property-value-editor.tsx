import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { CustomPropertyValueDisplay } from '../issues/components/bits/custom-property-value-display.tsx'

export interface CustomPropertyValueEditorProps {
  issue: Issue
  property: Property
  defaultOpen?: boolean
  open?: boolean
  onOpenChange?: (open: boolean) => void
}

/** One custom property of one issue. */
export const CustomPropertyValueEditor = ({ issue, property }: CustomPropertyValueEditorProps) => (
  <CustomPropertyValueDisplay property={property} value={issue.properties?.[property.id]} />
)
