import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { CustomPropertyValueDisplay } from '../../properties/custom-property-value-display.tsx'
import { PropertyIcon } from '../../properties/property-icon.tsx'

/** Those properties that an issue has a value for. An empty list is one, too. */
export const propertiesOf = (
  { properties: values }: Pick<Issue, 'properties'>,
  shown: readonly Property[],
): Property[] => shown.filter(({ id }) => values?.[id] !== undefined && values[id] !== null)

interface PropertyChipsProps {
  issue: Pick<Issue, 'properties'>
  /** The ones that the page shows. */
  properties: readonly Property[]
  max?: number
}

/** What a workspace has noted of an issue in fields of its own. They stand in the row of chips around them. */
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
