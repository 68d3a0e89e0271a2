import { lazyComponent, type LazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { use, type ComponentType } from 'react'

export type LoadScreen = () => Promise<{ default: ComponentType }>

/** A screen whose code loads with its first visit. A move within a tab waits for that, so the page before stays until then. */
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
