import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { messageOf } from '@quorvel/core/lib/message-of.ts'
import { useSetIssueProperty, useUnsetIssueProperty } from '@quorvel/core/properties/issue-property-writes.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { toast } from 'sonner'
import { CustomPropertyValueInput, type CustomPropertyValueInputProps } from './custom-property-value-input.tsx'
import { isReadOnlyProperty } from './property-types.ts'

export interface CustomPropertyValueEditorProps extends Pick<
  CustomPropertyValueInputProps,
  'defaultOpen' | 'open' | 'onOpenChange' | 'trigger' | 'triggerRender'
> {
  issue: Issue
  property: Property
}

/** Edits and saves one custom property of an issue. */
export function CustomPropertyValueEditor({ issue, property, ...place }: CustomPropertyValueEditorProps) {
  const set = useSetIssueProperty()
  const unset = useUnsetIssueProperty()
  const target = { issueId: issue.id, propertyId: property.id }
  const write = (next: unknown): Promise<unknown> =>
    next === undefined ? unset.mutateAsync(target) : set.mutateAsync({ ...target, value: next })
  const isTyped = ['text', 'number', 'url', 'multi_text', 'multi_url'].includes(property.type)
  return (
    <CustomPropertyValueInput
      // A new key for each issue, so that typed text doesn't carry over to the next one.
      key={`${issue.id}:${property.id}`}
      {...place}
      property={property}
      value={issue.properties?.[property.id]}
      onChange={(next) => {
        const saving = write(next)
        // The editors of typed values show the error themselves, next to the rejected text.
        if (isTyped && !isReadOnlyProperty(property)) return saving.then(() => {})
        saving.catch((error: unknown) => void toast.error(messageOf(error)))
        return undefined
      }}
    />
  )
}
