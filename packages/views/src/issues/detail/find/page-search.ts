import { onceAFrame } from '@quorvel/core/lib/once-a-frame.ts'
import { revealTextNode } from '../../../editor/layout/windowed-layout.ts'
import { endTimelineScroll } from '../../timeline/position/scroll-to-comment.ts'
import { visibleBottom } from '../../timeline/position/visible-bottom.ts'
import type { FindUnit } from './find-units.ts'
import { createPainter } from './highlights.ts'
import { collectTextMatches, countOccurrences, type TextMatch } from './text-matches.ts'

/** A timeline that renders only the rows near the viewport. */
export interface SearchableTimeline {
  units: readonly FindUnit[]
  root: () => Element | null
  /** Mounts a unit's row, scrolls to it, and then calls back. Returns a function that stops it. */
  reveal: (unit: FindUnit, onSettled: () => void) => () => void
}

export interface SearchResult {
  matchCount: number
  /** The index of the highlighted match, or -1 if there are no matches. */
  activeIndex: number
}

type Match = { text: TextMatch } | { unit: FindUnit; occurrence: number }

/** Unmounted rows are only revealed once the reader pauses, so that the page doesn't scroll while they type. */
const TYPING_REVEAL_DELAY_MS = 250
const MARGIN_PX = 80

/** Static, because the browser updates thousands of live ranges on each DOM change. */
const staticRangeOf = ({ node, start, end }: TextMatch) =>
  new StaticRange({ startContainer: node, startOffset: start, endContainer: node, endOffset: end })

const rangeOf = ({ node, start, end }: TextMatch): Range => {
  const range = document.createRange()
  range.setStart(node, start)
  range.setEnd(node, end)
  return range
}

/** Centres the rectangle in the area above the comment box, unless it is already well within it. */
export function scrollRectIntoView(container: HTMLElement, rect: DOMRect | undefined): void {
  if (!rect || (rect.width === 0 && rect.height === 0)) return
  const { top } = container.getBoundingClientRect()
  const bottom = visibleBottom(container)
  if (rect.top >= top + MARGIN_PX && rect.bottom <= bottom - MARGIN_PX) return
  const height = bottom - top
  const middle = rect.top - top + Math.min(rect.height, height) / 2
  container.scrollTo({ top: Math.max(0, container.scrollTop + middle - height / 2) })
}

/**
 * Finds, highlights and steps through the matches of a query in a page. The timeline is searched by its units, because
 * most of its rows are not rendered. The rest of the page is searched in the DOM.
 */
export class PageSearch {
  readonly #container: HTMLElement
  readonly #onResult: (result: SearchResult) => void
  readonly #paintTexts = createPainter('all')
  readonly #paintUnits = createPainter('all')
  readonly #paintActive = createPainter('active')
  readonly #changes = new MutationObserver((records) => this.#contentChanged(records))
  readonly #recount = onceAFrame(() => this.#compute())
  #timeline: SearchableTimeline
  #needle = ''
  #activeIndex = -1
  #matches: Match[] = []
  /** Matches outside the timeline. Undefined after a change there. */
  #texts: TextMatch[] | undefined
  /** Undefined after the units have changed. */
  #unitMatches: Match[] | undefined
  /** Matches in rendered units, by unit key. */
  #mounted = new Map<string, TextMatch[]>()
  /** Set for a new query, whose first match becomes active. */
  #startsOver = false
  #cancelReveal: (() => void) | undefined

  constructor(container: HTMLElement, timeline: SearchableTimeline, onResult: (result: SearchResult) => void) {
    this.#container = container
    this.#timeline = timeline
    this.#onResult = onResult
    this.#changes.observe(container, { subtree: true, childList: true, characterData: true })
  }

  get activeIndex(): number {
    return this.#activeIndex
  }

  /** Activates the first match, or the given one without scrolling to it. */
  setQuery(query: string, activeIndex?: number): void {
    const needle = query.trim() === '' ? '' : query.toLowerCase()
    if (needle === this.#needle) return
    this.#needle = needle
    this.#texts = this.#unitMatches = undefined
    this.#startsOver = activeIndex === undefined
    this.#activeIndex = activeIndex ?? -1
    this.#recount.ask()
  }

  setTimeline(timeline: SearchableTimeline): void {
    if (timeline.units !== this.#timeline.units) {
      this.#unitMatches = undefined
      this.#recount.ask()
    }
    this.#timeline = timeline
  }

  /** Activates the next match, or the previous one with -1. Wraps around. */
  go(step: 1 | -1): void {
    const { length } = this.#matches
    if (length === 0) return
    const from = this.#activeIndex < 0 && step < 0 ? 0 : this.#activeIndex
    this.#activeIndex = (from + step + length) % length
    this.#report()
    this.#activate({ waits: false })
  }

  stop(): void {
    this.#changes.disconnect()
    this.#recount.cancel()
    this.#endReveal()
    this.#paintTexts([])
    this.#paintUnits([])
    this.#paintActive([])
  }

  #contentChanged(records: readonly MutationRecord[]): void {
    const root = this.#timeline.root()
    // Changes within the timeline are mostly rows that mount and unmount while scrolling.
    if (records.some(({ target }) => !root?.contains(target))) this.#texts = undefined
    this.#recount.ask()
  }

  #compute(): void {
    const root = this.#timeline.root()
    if (!this.#texts) {
      this.#texts = collectTextMatches(this.#container, this.#needle, root)
      this.#paintTexts(this.#texts.map(staticRangeOf))
    }
    this.#unitMatches ??= this.#needle === '' ? [] : this.#timeline.units.flatMap((unit) => this.#matchesOf(unit))
    const isBefore = ({ node }: TextMatch) =>
      !root || (root.compareDocumentPosition(node) & Node.DOCUMENT_POSITION_PRECEDING) !== 0
    const asMatch = (text: TextMatch): Match => ({ text })
    this.#matches = [
      ...this.#texts.filter(isBefore).map(asMatch),
      ...this.#unitMatches,
      ...this.#texts.filter((text) => !isBefore(text)).map(asMatch),
    ]
    this.#findMounted(root)
    this.#paintUnits([...this.#mounted.values()].flat().map(staticRangeOf))

    const last = this.#activeIndex
    const startsOver = this.#startsOver
    this.#startsOver = false
    this.#activeIndex = startsOver ? Math.min(0, this.#matches.length - 1) : this.#clamped(last)
    this.#report()
    if (this.#activeIndex < 0) this.#endReveal()
    if (startsOver || this.#activeIndex !== last) this.#activate({ waits: startsOver })
    else this.#paintActiveMatch()
  }

  #clamped(index: number): number {
    return Math.min(Math.max(0, index), this.#matches.length - 1)
  }

  #matchesOf(unit: FindUnit): Match[] {
    return Array.from({ length: countOccurrences(unit.text, this.#needle) }, (_, occurrence) => ({ unit, occurrence }))
  }

  #findMounted(root: Element | null): void {
    this.#mounted = new Map()
    if (!root || this.#needle === '') return
    const found = new Set(this.#unitMatches?.map((match) => ('unit' in match ? match.unit.key : '')))
    for (const element of root.querySelectorAll<HTMLElement>('[data-find-unit]')) {
      const key = element.dataset['findUnit'] ?? ''
      const matches = found.has(key) ? collectTextMatches(element, this.#needle) : []
      if (matches.length > 0) this.#mounted.set(key, matches)
    }
  }

  #report(): void {
    this.#onResult({ matchCount: this.#matches.length, activeIndex: this.#activeIndex })
  }

  #paintActiveMatch(): Range | undefined {
    const match = this.#matches[this.#activeIndex]
    const range = match && this.#rangeOfMatch(match)
    this.#paintActive(range ? [range] : [])
    return range
  }

  /** The rendered text can have fewer matches than the search text. Its last one is then used for the missing ones. */
  #rangeOfMatch(match: Match): Range | undefined {
    const mounted = 'unit' in match ? this.#mounted.get(match.unit.key) : undefined
    const text = 'text' in match ? match.text : (mounted?.[match.occurrence] ?? mounted?.at(-1))
    return text && rangeOf(text)
  }

  #endReveal(): void {
    this.#cancelReveal?.()
    this.#cancelReveal = undefined
  }

  #activate({ waits }: { waits: boolean }): void {
    const index = this.#activeIndex
    const match = this.#matches[index]
    const range = this.#paintActiveMatch()
    if (!match) return
    this.#endReveal()
    if ('text' in match) {
      // A long description only lays out the blocks near the viewport.
      revealTextNode(match.text.node)
      this.#scrollTo(range?.getBoundingClientRect())
      return
    }
    const { unit } = match
    const element = this.#timeline.root()?.querySelector(`[data-find-unit="${CSS.escape(unit.key)}"]`)
    if (element) {
      this.#scrollTo((range ?? element).getBoundingClientRect())
      return
    }
    const reveal = () => {
      this.#cancelReveal = this.#timeline.reveal(unit, () => {
        this.#cancelReveal = undefined
        if (this.#activeIndex !== index) return
        this.#compute()
        this.#scrollTo(this.#paintActiveMatch()?.getBoundingClientRect())
      })
    }
    if (!waits) {
      reveal()
      return
    }
    const timer = setTimeout(reveal, TYPING_REVEAL_DELAY_MS)
    this.#cancelReveal = () => clearTimeout(timer)
  }

  #scrollTo(rect: DOMRect | undefined): void {
    endTimelineScroll(this.#container)
    scrollRectIntoView(this.#container, rect)
  }
}
