const holders = new Map<string, number>()

/**
 * Marks a document as being edited live in this window, so that events don't refetch its text. Returns the function
 * that removes the mark.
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
