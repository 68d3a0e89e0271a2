import { useState } from 'react'

/** Calls `open` whenever `reveal` changes to true, but not if it is true from the start. */
export function useReopenOnReveal(reveal: boolean, open: () => void): void {
  const [seen, setSeen] = useState(reveal)
  if (reveal === seen) return
  setSeen(reveal)
  if (reveal) open()
}
