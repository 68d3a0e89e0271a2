import { useState } from 'react'

/** Calls `open` each time `reveal` turns true again. A form that is mounted with it is open already. */
export function useReopenOnReveal(reveal: boolean, open: () => void): void {
  const [seen, setSeen] = useState(reveal)
  if (reveal === seen) return
  setSeen(reveal)
  if (reveal) open()
}
