import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { Tooltip, TooltipContent } from '@quorvel/ui/components/tooltip.tsx'
import { useState, type RefObject } from 'react'

/** Names that the server refused, by the user who typed them and the id of the issue, chat or view. */
const refusedNames = new Map<string, { text: string; reason: string }>()
const keyOf = (id: string) => `${useAuthStore.getState().user?.id} ${id}`

/** Keeps a name that the server refused, so that its field shows it again. */
export const keepRefusedName = (id: string, text: string, reason: string): void =>
  void refusedNames.set(keyOf(id), { text, reason })

/** For fields that edit a name in place and close before it is saved. A name that was refused is there again, with the reason. */
export function useRefusedName(id: string, saved: string, field: RefObject<HTMLInputElement | null>) {
  const [refused] = useState(() => refusedNames.get(keyOf(id)))
  const [initial] = useState(refused?.text ?? saved)
  return {
    /** The text with which the field begins. */
    initial,
    isRefused: refused !== undefined,
    /**
     * Call this when editing ends. Returns whether to save the text. A name that was only looked at isn't sent, because
     * somebody else may have changed the saved one meanwhile. Submitting a refused name tries it again.
     */
    shouldSave(typed: string, isSubmitted: boolean): boolean {
      if (typed.trim() === initial.trim() && !(refused && isSubmitted)) return false
      refusedNames.delete(keyOf(id))
      return true
    },
    discard: () => void refusedNames.delete(keyOf(id)),
    /** Render it next to the field. */
    reason: refused && (
      <Tooltip open>
        <TooltipContent role="alert" side="bottom" align="start" anchor={field}>
          {refused.reason}
        </TooltipContent>
      </Tooltip>
    ),
  }
}
