import { holdKeysForNextField } from '@quorvel/core/lib/held-keys.ts'

/** Focus callbacks of the mounted comment boxes, by issue id. */
const composers = new Map<string, (() => void)[]>()

/** A comment box that mounts later doesn't take the focus, because the person may be doing something else by then. */
const MOUNTED_WITHIN_MS = 2000
let awaited = { issueId: '', until: 0 }

export function registerComposerFocus(issueId: string, focus: () => void): () => void {
  composers.set(issueId, [...(composers.get(issueId) ?? []), focus])
  if (awaited.issueId === issueId && performance.now() < awaited.until) focus()
  awaited.until = 0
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
  holdKeysForNextField()
  awaited = { issueId, until: performance.now() + MOUNTED_WITHIN_MS }
}
