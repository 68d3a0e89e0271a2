import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { Textarea } from '@quorvel/ui/components/textarea.tsx'
import { stopPropagation } from '@quorvel/ui/lib/event-handlers.ts'
import { focusField } from '@quorvel/ui/lib/focus-field.ts'
import { isTypingAhead } from '@quorvel/ui/lib/type-ahead.ts'
import { useCallback, type KeyboardEvent } from 'react'
import { toast } from 'sonner'

interface RefusedCreation {
  reason: string
  /** The field's name, such as "Title". */
  label: string
  /** The function that `typeAhead` has returned. */
  endTypeAhead: () => string
  /** Sends the request again. Must call `typeAhead` with the text. */
  retry: (typed: string) => void
}

/**
 * Returns a function that shows why something couldn't be created. People type its name while the request is running, so the toast has a
 * field in which they go on. Enter or the button passes the text to the next attempt.
 */
export function useRefusedCreation(): (refused: RefusedCreation) => void {
  const { t } = useT('ui')
  return useCallback(
    ({ reason, label, endTypeAhead, retry }) => {
      let field: HTMLTextAreaElement | undefined
      const takeTyping = (mounted: HTMLTextAreaElement | null) => {
        if (!mounted) return
        field = mounted
        const isTyping = isTypingAhead()
        field.value = endTypeAhead()
        if (isTyping) focusField(field)
      }
      const onKeyDown = (event: KeyboardEvent<HTMLTextAreaElement>) => {
        if (event.key === 'Escape') event.currentTarget.blur()
        if (event.key !== 'Enter' || isImeComposing(event.nativeEvent)) return
        event.preventDefault()
        toast.dismiss(id)
        // The line break makes Enter also leave the new name's field, for example for the document's text.
        retry(`${event.currentTarget.value.trimEnd()}\n`)
      }
      const id = toast.error(reason, {
        description: (
          <Textarea
            ref={takeTyping}
            rows={1}
            aria-label={label}
            className="mt-1"
            onKeyDown={onKeyDown}
            // Otherwise, selecting text with the pointer would drag the toast.
            onPointerDown={stopPropagation}
          />
        ),
        duration: Infinity,
        closeButton: true,
        action: { label: t(($) => $.error_boundary.try_again), onClick: () => retry(field?.value ?? '') },
      })
    },
    [t],
  )
}
