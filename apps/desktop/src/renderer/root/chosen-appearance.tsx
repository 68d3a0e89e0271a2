import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { useEffect, useState } from 'react'

const AppearanceSync = lazyComponent(async () => {
  const module = await import('@quorvel/views/appearance/document/appearance-sync.tsx')
  return { default: module.AppearanceSync }
})

/** The store can't be asked: it comes with all the themes, which the start of a window in the default look can do without. */
const hasChosenAppearance = () => localStorage.getItem('quorvel_appearance') !== null

/** Await it before the first render, so that no frame shows the default look to a person who chose another. */
export const loadChosenAppearance = (): Promise<void> | undefined =>
  hasChosenAppearance() ? AppearanceSync.preload() : undefined

const AFTER_START_MS = 2000

/** The person's theme, fonts, sizes and density on the document. */
export function ChosenAppearance() {
  const [isMounted, setMounted] = useState(hasChosenAppearance)
  useEffect(() => {
    if (isMounted) return undefined
    const timer = setTimeout(() => setMounted(true), AFTER_START_MS)
    return () => clearTimeout(timer)
  }, [isMounted])
  return isMounted && <AppearanceSync />
}
