import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { CustomPropertyValueDisplay } from '../../properties/custom-property-value-display.tsx'
import { PropertyIcon } from '../../properties/property-icon.tsx'

/** Returns the properties for which the issue has a value. An empty list also counts as a value. */
export const propertiesOf = (
  { properties: values }: Pick<Issue, 'properties'>,
  shown: readonly Property[],
): Property[] => shown.filter(({ id }) => values?.[id] !== undefined && values[id] !== null)

interface PropertyChipsProps {
  issue: Pick<Issue, 'properties'>
  /** The properties that are visible on this page. */
  properties: readonly Property[]
  max?: number
}

/** Shows the values of custom properties. Renders a fragment, so that the chips become part of the surrounding row. */
export const PropertyChips = ({ issue, properties, max = Infinity }: PropertyChipsProps) =>
  propertiesOf(issue, properties)
    .slice(0, max)
    .map((property) => (
      <span
        key={property.id}
        title={property.name}
        className="inline-flex h-4.5 max-w-full min-w-0 items-center gap-1 rounded-label bg-muted px-1.5 text-micro text-muted-foreground"
      >
        <PropertyIcon property={property} className="size-3 flex-none" />
        <CustomPropertyValueDisplay property={property} value={issue.properties?.[property.id]} />
      </span>
    ))
