import { isSameSet } from '@quorvel/core/lib/is-same-set.ts'
import { useCallback, useEffect, useEffectEvent, useRef, useState, type RefObject } from 'react'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { revealTextNode } from '../../editor/layout/windowed-layout.ts'
import { editorContentIn } from '../outline/read-outline.ts'
import { watchDom } from '../outline/watch-dom.ts'
import { rangeOfText } from '../../issues/timeline/annotations/visible-text.ts'
import { followDocAnchor, indexDocText, inView, type DocAnchor, type FollowedAnchor } from './doc-anchor.ts'
import './highlights.css'

export const HIGHLIGHT = 'doc-discussion'
export const ACTIVE_HIGHLIGHT = 'doc-discussion-active'

const canHighlight = () => typeof Highlight === 'function' && 'highlights' in CSS

export interface PaintedDiscussion {
  id: string
  anchor: DocAnchor
}

const none: ReadonlySet<string> = new Set()

/**
 * Highlights the passages of discussions in the editor inside `rootRef`, and updates them after edits. It doesn't change the document's
 * elements. Pass a new `bodyKey` whenever that element contains another editor.
 */
export function useDocCommentHighlights(
  rootRef: RefObject<HTMLElement | null>,
  painted: readonly PaintedDiscussion[],
  selectedId: string | undefined,
  bodyKey: string,
) {
  /** The ids of discussions whose passage is no longer in the text. */
  const [missing, setMissing] = useState(none)
  const ranges = useRef<ReadonlyMap<string, Range>>(new Map())
  /** Keyed by anchor, because all unsent discussions share one id. */
  const followed = useRef(new Map<string, FollowedAnchor>())
  const latest = useLatest(painted)
  const passages = JSON.stringify(painted)

  const paint = useEffectEvent((_passages: string, activeId: string | undefined, _bodyKey: string) => {
    const root = rootRef.current
    if (!root) return undefined
    const own = new Map<string, Highlight>()
    const register = (name: string, found: readonly Range[]) => {
      if (!canHighlight()) return
      const highlight = new Highlight(...found)
      own.set(name, highlight)
      CSS.highlights.set(name, highlight)
    }
    const clear = (name: string) => {
      // Only removes the highlight if it is still the registered one. Another page can have replaced it in the
      // meantime.
      if (own.has(name) && CSS.highlights.get(name) === own.get(name)) CSS.highlights.delete(name)
    }
    const stop = watchDom(root, () => {
      const content = editorContentIn(root)
      if (!content) return
      const discussions = latest.current
      const { text, nodes } = discussions.length > 0 ? indexDocText(content) : { text: '', nodes: [] }
      const found = new Map<string, Range>()
      for (const { id, anchor } of discussions) {
        const key = JSON.stringify(anchor)
        const current = followDocAnchor(followed.current.get(key) ?? { anchor }, text)
        followed.current.set(key, current)
        const { start } = current
        const range = start === undefined ? undefined : rangeOfText(nodes, start, start + anchor.quote.length)
        if (range) found.set(id, range)
      }
      ranges.current = found
      const gone = new Set(discussions.flatMap(({ id }) => (found.has(id) ? [] : id)))
      setMissing((held) => (isSameSet(held, gone) ? held : gone))

      register(
        HIGHLIGHT,
        [...found].flatMap(([id, range]) => (id === activeId ? [] : range)),
      )
      const active = activeId === undefined ? undefined : found.get(activeId)
      if (active) register(ACTIVE_HIGHLIGHT, [active])
      else clear(ACTIVE_HIGHLIGHT)
    })
    return () => {
      stop()
      clear(HIGHLIGHT)
      clear(ACTIVE_HIGHLIGHT)
    }
  })
  useEffect(() => paint(passages, selectedId, bodyKey), [passages, selectedId, bodyKey])

  /** Returns the id of the discussion at a position in the text. */
  const threadAt = useCallback((node: Node, offset: number): string | undefined => {
    for (const [id, range] of ranges.current) {
      try {
        if (range.isPointInRange(node, offset)) return id
      } catch {
        // `isPointInRange` throws if the position is in another document.
      }
    }
    return undefined
  }, [])

  /** Scrolls to a discussion's passage if it isn't visible. Returns whether the text contains the passage. */
  const reveal = useCallback((id: string): boolean => {
    const range = ranges.current.get(id)
    const start = range?.startContainer
    const element = start instanceof Element ? start : start?.parentElement
    if (!range || !element) return false
    const behavior = revealTextNode(range.startContainer)
    if (!inView(range, element)) element.scrollIntoView({ block: 'center', behavior })
    return true
  }, [])
  return { missing, threadAt, reveal }
}
