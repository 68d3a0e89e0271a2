import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { useEffect, useState } from 'react'

const AppearanceSync = lazyComponent(async () => {
  const module = await import('@quorvel/views/appearance/document/appearance-sync.tsx')
  return { default: module.AppearanceSync }
})

/**
 * Reads localStorage directly. The appearance store would load all themes, which a start with the default
 * appearance doesn't need.
 */
const hasChosenAppearance = () => localStorage.getItem('quorvel_appearance') !== null

/** Await this before the first render, so that a custom appearance is applied from the first frame. */
export const loadChosenAppearance = (): Promise<void> | undefined =>
  hasChosenAppearance() ? AppearanceSync.preload() : undefined

const AFTER_START_MS = 2000

/** Applies the user's theme, fonts, sizes and density to the document. */
export function ChosenAppearance() {
  const [isMounted, setMounted] = useState(hasChosenAppearance)
  useEffect(() => {
    if (isMounted) return undefined
    const timer = setTimeout(() => setMounted(true), AFTER_START_MS)
    return () => clearTimeout(timer)
  }, [isMounted])
  return isMounted && <AppearanceSync />
}
