import { useCallback, useEffect, useState } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { type LeftText, leftTextsOf, type TextField, useUnsavedTextStore } from './unsaved-text-store.ts'

const noKeys: readonly string[] = []

/**
 * Finds the texts of a field that a closed window couldn't save. `left` is empty until `find` is called. A text that
 * equals `saved`, the server's text, was saved after all and is discarded.
 */
export function useLeftTexts(field: TextField, id: string, saved: string) {
  const [keys, setKeys] = useState(noKeys)
  const texts = useUnsavedTextStore(useShallow((state) => keys.map((key) => state.texts[key])))
  const left = texts.flatMap((text, index): LeftText[] => (text ? [{ ...text, key: keys[index]! }] : []))
  const discard = useCallback((key: string) => useUnsavedTextStore.getState().drop(key), [])
  const find = useCallback(async () => {
    const found = await leftTextsOf(field, id)
    setKeys(found.length > 0 ? found.map(({ key }) => key) : noKeys)
    return found
  }, [field, id])

  useEffect(() => {
    for (const [index, text] of texts.entries()) if (text?.text.trim() === saved.trim()) discard(keys[index]!)
  }, [keys, texts, saved, discard])
  return { left, find, discard }
}
