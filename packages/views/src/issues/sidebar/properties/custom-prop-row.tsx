/*
 * Pairs the name of a custom property with the editor for its value on one issue. The name is cut
 * after two lines and has a tooltip with the full text.
 */
import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { PropRow } from '../../../layout/prop-row.tsx'
import { CustomPropertyValueEditor } from '../../../properties/custom-property-value-editor.tsx'
import { PropertyIcon } from '../../../properties/property-icon.tsx'

interface CustomPropRowProps {
  issue: Issue
  property: Property
  /**
   * True for the property that was just added from the menu, so that its editor opens without a
   * second click.
   */
  defaultOpen: boolean
}

/** Row of a custom property. */
export const CustomPropRow = ({ issue, property, defaultOpen }: CustomPropRowProps) => (
  <PropRow
    label={
      <>
        {property.icon && <PropertyIcon property={property} className="flex-none" />}
        <TruncatedTooltip content={property.name} focusable>
          <span className="line-clamp-2 wrap-anywhere">{property.name}</span>
        </TruncatedTooltip>
      </>
    }
  >
    <CustomPropertyValueEditor issue={issue} property={property} defaultOpen={defaultOpen} />
  </PropRow>
)
