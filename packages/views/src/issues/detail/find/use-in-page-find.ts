import { shortcutMatchesEvent } from '@quorvel/core/shortcuts/shortcut-event.ts'
import { getShortcut } from '@quorvel/core/shortcuts/shortcut-store.ts'
import { isImeComposing, isPageShortcutEvent } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useKeyDown } from '@quorvel/core/shortcuts/use-key-down.ts'
import { focusField } from '@quorvel/ui/lib/focus-field.ts'
import { focusOrigin, returnToText, type FocusOrigin } from '@quorvel/ui/lib/focus-origin.ts'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { PageSearch, type SearchableTimeline, type SearchResult } from './page-search.ts'

const noResult: SearchResult = { matchCount: 0, activeIndex: -1 }

/** The mounted issue pages that can be searched. A side peek comes after the page that it covers. */
const searchable: HTMLElement[] = []
/** False in a hidden tab, and behind a modal dialog, which hides the rest of the window from assistive technology. */
const isReachable = (element: HTMLElement) =>
  element.getClientRects().length > 0 && !element.closest('[aria-hidden=true]')

/** The state of the find bar. The shortcut opens it for the topmost page that can be reached. */
export function useInPageFind(container: HTMLElement | null, timeline: SearchableTimeline) {
  const [open, setOpen] = useState(false)
  const [query, setQuery] = useState('')
  const [result, setResult] = useState(noResult)
  const inputRef = useRef<HTMLInputElement>(null)
  const search = useRef<PageSearch>(undefined)
  const origin = useRef<FocusOrigin>(undefined)
  /** The active match when the page was hidden. The search continues there when the page is shown again. */
  const left = useRef<{ container: HTMLElement; activeIndex: number }>(undefined)

  const openFind = () => {
    if (!open) {
      origin.current = focusOrigin(document.activeElement)
      left.current = undefined
    }
    // Renders the find bar synchronously, so that its field has the focus before the next letter is typed.
    flushSync(() => setOpen(true))
    focusField(inputRef.current)
  }
  useKeyDown((event) => {
    if (event.defaultPrevented || event.repeat || isImeComposing(event)) return
    // In the bar's own field, `FindBar` handles the key.
    const isClosing = open && event.key === 'Escape' && isPageShortcutEvent(event)
    if (!isClosing && !shortcutMatchesEvent(getShortcut('findInIssue'), event)) return
    if (searchable.findLast(isReachable) !== container) return
    event.preventDefault()
    if (isClosing) setOpen(false)
    else openFind()
  })
  useEffect(() => {
    if (!container) return undefined
    searchable.push(container)
    return () => void searchable.splice(searchable.indexOf(container), 1)
  }, [container])

  const begin = useEffectEvent((element: HTMLElement) => {
    const started = new PageSearch(element, timeline, setResult)
    started.setQuery(query, left.current?.container === element ? left.current.activeIndex : undefined)
    return started
  })
  useEffect(() => {
    if (!open || !container) return undefined
    const started = begin(container)
    search.current = started
    return () => {
      left.current = { container, activeIndex: started.activeIndex }
      started.stop()
      search.current = undefined
      setResult(noResult)
    }
  }, [open, container])
  useEffect(() => search.current?.setTimeline(timeline), [timeline])
  useEffect(() => search.current?.setQuery(query), [query])

  return {
    open,
    query,
    ...result,
    inputRef,
    setQuery,
    /** Opens the find bar with a text, and leaves the focus where it is. */
    findText(text: string) {
      setQuery(text)
      setOpen(true)
    },
    closeFind: () => {
      setOpen(false)
      if (!returnToText(origin.current)) container?.focus({ preventScroll: true })
    },
    goNext: () => search.current?.go(1),
    goPrev: () => search.current?.go(-1),
  }
}

export type InPageFind = ReturnType<typeof useInPageFind>
