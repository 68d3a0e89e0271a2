import { useEffect, useState } from 'react'

/** The trimmed text once typing has paused. What is typed and taken back within the pause asks nothing. */
export function useDebouncedTableSearch(value: string, delayMs = 250): string {
  const text = value.trim()
  const [settled, settle] = useState(text)
  useEffect(() => {
    const timer = setTimeout(() => settle(text), delayMs)
    return () => clearTimeout(timer)
  }, [text, delayMs])
  return settled
}
