import { isTypingAhead, typeAhead } from '@quorvel/ui/lib/type-ahead.ts'

/** Focus callbacks of the mounted comment boxes, by issue id. */
const composers = new Map<string, (() => void)[]>()

/** The issue whose comment box gets the focus and what was typed ahead. */
let awaited: string | undefined

export function registerComposerFocus(issueId: string, focus: () => void): () => void {
  composers.set(issueId, [...(composers.get(issueId) ?? []), focus])
  if (awaited === issueId && isTypingAhead()) focus()
  awaited = undefined
  return () => {
    const rest = (composers.get(issueId) ?? []).filter((held) => held !== focus)
    if (rest.length > 0) composers.set(issueId, rest)
    else composers.delete(issueId)
  }
}

/** The most recently mounted comment box, because a peek opens on top of its page. */
export const composerFocusFor = (issueId: string): (() => void) | undefined => composers.get(issueId)?.at(-1)

/** Focuses the comment box of an issue whose page is still loading. The keys pressed until then are typed into it. */
export function focusComposerOnceMounted(issueId: string): void {
  typeAhead()
  awaited = issueId
}
