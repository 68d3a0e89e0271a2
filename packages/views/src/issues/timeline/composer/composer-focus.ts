/** By issue, what puts the caret into each place to write that is on screen. */
const composers = new Map<string, (() => void)[]>()

export function registerComposerFocus(issueId: string, focus: () => void): () => void {
  composers.set(issueId, [...(composers.get(issueId) ?? []), focus])
  return () => {
    const rest = (composers.get(issueId) ?? []).filter((held) => held !== focus)
    if (rest.length > 0) composers.set(issueId, rest)
    else composers.delete(issueId)
  }
}

/** Of several the one that came last, as a peek lies above its page. */
export const composerFocusFor = (issueId: string): (() => void) | undefined => composers.get(issueId)?.at(-1)
