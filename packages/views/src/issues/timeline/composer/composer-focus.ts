/** Focus callbacks of the mounted comment boxes, by issue id. */
const composers = new Map<string, (() => void)[]>()

export function registerComposerFocus(issueId: string, focus: () => void): () => void {
  composers.set(issueId, [...(composers.get(issueId) ?? []), focus])
  return () => {
    const rest = (composers.get(issueId) ?? []).filter((held) => held !== focus)
    if (rest.length > 0) composers.set(issueId, rest)
    else composers.delete(issueId)
  }
}

/** The most recently mounted comment box, because a peek opens on top of its page. */
export const composerFocusFor = (issueId: string): (() => void) | undefined => composers.get(issueId)?.at(-1)
