import { useEffect, useRef, type RefObject } from 'react'
import { useRestoredViewState, useViewStateWriter } from '../../platform/scroll-restoration.tsx'
import { SETTINGS_ANCHOR_ATTR } from '../blocks/settings-anchor.ts'

/** How long the row that an address names is highlighted. */
const FLASH_MS = 1600
/** Tabs load late, and some rows come with their data. */
const PATIENCE_MS = 10_000
const LANDED = 'settings-landing'

/** What a person does to go somewhere else; the page must not pull them back. */
const ownMoves = ['wheel', 'pointerdown', 'keydown'] as const

/**
 * Brings the setting that the address names into view and highlights it, once. `attempt` changes when somebody asks for the same place
 * again.
 */
export function useSettingsLanding(
  content: RefObject<HTMLElement | null>,
  tab: string,
  section: string | undefined,
  attempt: number,
): void {
  const restored = useRestoredViewState(LANDED)
  const writeViewState = useViewStateWriter()
  const place = section && `${tab}#${section}`
  // Coming back to a window tab restores its scroll position instead.
  const landed = useRef(restored === place ? `${place}#${attempt}` : undefined)

  useEffect(() => {
    const root = content.current
    const landing = `${place}#${attempt}`
    if (!root || !section || landed.current === landing) return undefined
    let target: HTMLElement | null = null
    let timer = window.setTimeout(stop, PATIENCE_MS)
    const observer = new MutationObserver(land)

    function land() {
      const found = root!.querySelector<HTMLElement>(`[${SETTINGS_ANCHOR_ATTR}="${CSS.escape(section!)}"]`)
      if (!found) return
      // Again for each change while it is highlighted: what loads above it moves it.
      found.scrollIntoView({ block: 'start' })
      if (found === target) return
      target?.removeAttribute('data-flash')
      target = found
      target.dataset['flash'] = 'true'
      landed.current = landing
      writeViewState(LANDED, place)
      clearTimeout(timer)
      timer = window.setTimeout(stop, FLASH_MS)
    }
    function follow() {
      observer.disconnect()
      if (!target) stop()
    }
    function stop() {
      observer.disconnect()
      clearTimeout(timer)
      target?.removeAttribute('data-flash')
      for (const move of ownMoves) root!.removeEventListener(move, follow)
    }
    observer.observe(root, { childList: true, subtree: true })
    for (const move of ownMoves) root.addEventListener(move, follow, { passive: true })
    land()
    return stop
  }, [content, place, section, attempt, writeViewState])
}
