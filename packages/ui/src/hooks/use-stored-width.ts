import { useCallback, useEffect, useState } from 'react'

/** The width of a column that people drag, kept between starts: the width, how to set it, and whether anybody ever did. */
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
        // Without room in the storage the width holds until the window closes.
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
