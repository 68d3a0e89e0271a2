const holders = new Map<string, number>()

/**
 * Marks a document as open in a live session of this page. Its text then comes from that session, so events about it need not
 * fetch it. Answers the release.
 */
export function holdLiveDoc(docId: string): () => void {
  holders.set(docId, (holders.get(docId) ?? 0) + 1)
  let isHeld = true
  return () => {
    if (!isHeld) return
    isHeld = false
    const left = (holders.get(docId) ?? 1) - 1
    if (left > 0) holders.set(docId, left)
    else holders.delete(docId)
  }
}

export const isLiveDoc = (docId: string): boolean => holders.has(docId)
