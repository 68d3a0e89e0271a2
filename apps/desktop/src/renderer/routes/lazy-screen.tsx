import { lazyComponent, type LazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { use, type ComponentType } from 'react'

export type LoadScreen = () => Promise<{ default: ComponentType }>

/**
 * Creates a page whose code loads on the first visit. Navigation within a tab keeps the previous page until the
 * code has loaded.
 */
export function lazyScreen(load: LoadScreen): LazyComponent {
  const Lazy = lazyComponent(load)
  let firstTry: Promise<void> | undefined
  function Screen() {
    firstTry ??= Lazy.preload()
    if (firstTry) use(firstTry)
    return <Lazy />
  }
  return Object.assign(Screen, { preload: Lazy.preload })
}
