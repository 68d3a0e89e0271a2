import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { useSetIssueProperty, useUnsetIssueProperty } from '@quorvel/core/properties/issue-property-writes.ts'
import { isListPropertyType } from '@quorvel/core/properties/property-types.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useFailureToast } from '../platform/use-failure-toast.ts'
import { CustomPropertyValueInput, type CustomPropertyValueInputProps } from './custom-property-value-input.tsx'
import { isTypedProperty } from './property-types.ts'

export interface CustomPropertyValueEditorProps extends Pick<
  CustomPropertyValueInputProps,
  'defaultOpen' | 'open' | 'onOpenChange' | 'trigger' | 'triggerRender'
> {
  issue: Issue
  property: Property
}

/** Edits and saves one custom property of an issue. */
export function CustomPropertyValueEditor({ issue, property, ...place }: CustomPropertyValueEditorProps) {
  const showFailure = useFailureToast()
  const set = useSetIssueProperty()
  const unset = useUnsetIssueProperty()
  const target = { issueId: issue.id, propertyId: property.id }
  const write = (next: unknown): Promise<unknown> =>
    next === undefined ? unset.mutateAsync(target) : set.mutateAsync({ ...target, value: next })
  const change = async (next: unknown) => {
    try {
      await write(next)
    } catch (error) {
      const keepsText = isTypedProperty(property)
      // The editor for lists stays open and shows the error itself.
      if (!keepsText || !isListPropertyType(property.type)) showFailure(error)
      if (keepsText) throw error
    }
  }
  return (
    <CustomPropertyValueInput
      // A new key for each issue, so that typed text doesn't carry over to the next one.
      key={`${issue.id}:${property.id}`}
      {...place}
      property={property}
      value={issue.properties?.[property.id]}
      onChange={change}
    />
  )
}
