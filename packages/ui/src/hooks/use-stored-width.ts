import { useCallback, useEffect, useState } from 'react'

/**
 * The persisted width of a resizable column. Returns the width, its setter, and whether the person has ever changed it.
 */
export function useStoredWidth(storageKey: string, defaultWidth: number, clamp: (width: number) => number) {
  const [{ width, isStored }, setState] = useState({ width: defaultWidth, isStored: false })
  useEffect(() => {
    const stored = read(storageKey)
    if (stored !== undefined) setState({ width: clamp(stored), isStored: true })
  }, [storageKey, clamp])

  const commit = useCallback(
    (next: number) => {
      const limited = clamp(next)
      setState({ width: limited, isStored: true })
      try {
        localStorage.setItem(storageKey, String(limited))
      } catch {
        // If the storage is full, the width is only kept until the window closes.
      }
    },
    [storageKey, clamp],
  )
  return [width, commit, isStored] as const
}

function read(storageKey: string): number | undefined {
  try {
    const text = localStorage.getItem(storageKey)?.trim()
    return text && Number.isFinite(Number(text)) ? Number(text) : undefined
  } catch {
    return undefined
  }
}
