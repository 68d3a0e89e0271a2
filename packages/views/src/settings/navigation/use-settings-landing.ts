import { useEffect, useRef, type RefObject } from 'react'
import { useRestoredViewState, useViewStateWriter } from '../../platform/scroll-restoration.tsx'
import { SETTINGS_ANCHOR_ATTR } from '../blocks/settings-anchor.ts'

/** How long the row that a URL refers to is highlighted, in milliseconds. */
const FLASH_MS = 1600
/** How long to wait for the element, in milliseconds. Tabs are loaded on demand, and some rows only appear with their data. */
const PATIENCE_MS = 10_000
const LANDED = 'settings-landing'

/** Events that show that the user is already scrolling or clicking elsewhere. The page then stops scrolling to the target. */
const ownMoves = ['wheel', 'pointerdown', 'keydown'] as const

/** Scrolls to the setting that the URL refers to and highlights it, once. Increase `attempt` to repeat this for the same URL. */
export function useSettingsLanding(
  content: RefObject<HTMLElement | null>,
  tab: string,
  section: string | undefined,
  attempt: number,
): void {
  const restored = useRestoredViewState(LANDED)
  const writeViewState = useViewStateWriter()
  const place = section && `${tab}#${section}`
  // When the user returns to a tab of the window, its scroll position is restored. Don't scroll to the target again.
  const landed = useRef(restored === place ? `${place}#${attempt}` : undefined)

  useEffect(() => {
    const root = content.current
    const landing = `${place}#${attempt}`
    if (!root || !section || landed.current === landing) return undefined
    let target: HTMLElement | null = null
    let timer = window.setTimeout(stop, PATIENCE_MS)
    const observer = new MutationObserver(land)

    function land() {
      const found = root!.querySelector<HTMLElement>(`[${SETTINGS_ANCHOR_ATTR}~="${CSS.escape(section!)}"]`)
      if (!found) return
      // Repeated after each DOM change, because content that loads above the target moves it.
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
