import { MessageSquarePlus } from 'lucide-react'
import { useCallback, type RefCallback } from 'react'
import { useContextMenuScope } from '../../../context-menu/context-menu-scopes.ts'
import type { useCommentAnnotations } from './use-comment-annotations.tsx'

type Annotations = Pick<ReturnType<typeof useCommentAnnotations>, 'cardRef' | 'addSelection'>

/**
 * Returns a ref for the element around texts that can be annotated. It adds a command to the context menu of selected text, which annotates
 * the selection. `label` is the command's name. If it is undefined, there is no command.
 */
export function useAnnotationMenuRef(
  { cardRef, addSelection }: Annotations,
  label: string | undefined,
): RefCallback<HTMLElement> {
  const scope = useContextMenuScope(() =>
    label === undefined
      ? undefined
      : {
          selectionActions: () => [{ key: 'annotate', icon: MessageSquarePlus, label, onSelect: addSelection }],
        },
  )
  return useCallback(
    (element) => {
      cardRef(element)
      const leaveScope = scope(element)
      return () => {
        cardRef(null)
        leaveScope?.()
      }
    },
    [cardRef, scope],
  )
}
