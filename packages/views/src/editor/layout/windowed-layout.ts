import { prefersReducedMotion } from '@quorvel/ui/lib/motion.ts'
import { Extension } from '@tiptap/core'
import { Plugin, type EditorState } from '@tiptap/pm/state'
import type { EditorView } from '@tiptap/pm/view'
import { BlockHeights } from './block-heights.ts'
import { gapsBetween, holds, joinRanges, type BlockRange } from './block-ranges.ts'
import { scrollContainersOf } from './scroll-containers.ts'

/** Shorter texts are always laid out completely. */
const LONG_TEXT = 300

const BEGINNING: BlockRange = [0, 60]

let editors = 0

/**
 * Lays out only the visible blocks of a long text and those near the caret. All blocks stay in the DOM, so the
 * editor isn't affected. CSS rules hide the others, except for the last block of each hidden range, which reserves
 * the height of the whole range.
 */
class LayoutWindow {
  readonly #view: EditorView
  readonly #selector: string
  /** Limited to screens, so that printing includes the whole text. */
  readonly #sheet = new CSSStyleSheet({ media: 'screen' })
  readonly #resizes: ResizeObserver
  #heights: BlockHeights
  #width = 700
  #frame = 0
  #laidOut: BlockRange[] = []
  #countAtLayout = 0
  /** Ranges to which the page is about to scroll. */
  #wanted: BlockRange[] = []

  constructor(view: EditorView, id: string) {
    this.#view = view
    this.#selector = `[data-layout='${id}']`
    this.#heights = new BlockHeights(view.state.doc, this.#width)
    // Doesn't read the scroll position, because that would force a layout of the whole text.
    this.#layOut(BEGINNING)
    document.addEventListener('scroll', this.#followScroll, { capture: true, passive: true })
    this.#resizes = new ResizeObserver(([entry]) => {
      // Wait for the next frame, because the new layout changes the observed height.
      this.#frame = requestAnimationFrame(() => this.#resized(entry!.contentRect.width))
    })
    this.#resizes.observe(view.dom)
  }

  update(_view: EditorView, before: EditorState): void {
    const { doc, selection } = this.#view.state
    if (doc === before.doc && selection.eq(before.selection)) return
    this.#heights.follow(doc)
    // New blocks shift the range. A small shift doesn't matter, because its ends are far outside the visible part.
    const moved = Math.abs(this.#heights.count - this.#countAtLayout)
    if (moved > 12 || !this.#aroundCaret(1).every((range) => holds(this.#laidOut, range))) this.#layOut()
  }

  destroy(): void {
    viewsByElement.delete(this.#view.dom)
    document.removeEventListener('scroll', this.#followScroll, true)
    this.#setRules('')
    this.#resizes.disconnect()
    cancelAnimationFrame(this.#frame)
  }

  /** Renders the blocks around a position. Returns whether the position was hidden. */
  reveal(position: number): boolean {
    const block = this.#view.state.doc.resolve(position).index(0)
    const wasHidden = !holds(this.#laidOut, [block, block + 1])
    this.#wanted = [[block - 20, block + 20]]
    this.#layOut()
    return wasHidden
  }

  /** If a block is hidden, returns the element that reserves the height of its range. */
  placeholderOf(position: number): Element | undefined {
    const block = this.#view.state.doc.resolve(position).index(0)
    const gap = gapsBetween(this.#laidOut).find(([from, to]) => from <= block && block < to)
    return gap && this.#view.dom.children[gap[1] - 1]
  }

  readonly #followScroll = ({ target }: Event) => {
    if (!(target instanceof Node) || !target.contains(this.#view.dom)) return
    const inSight = this.#inSight(0.5)
    if (inSight && !holds(this.#laidOut, this.#clip(inSight))) this.#layOut()
  }

  /**
   * Estimates the heights of the hidden blocks for a new width. This moves the visible text, so the page is scrolled by the
   * same distance to keep the text in view.
   */
  #resized(width: number): void {
    if (width === 0 || width === this.#width) return
    this.#measure()
    const nearby = this.#inSight(1.5)
    const first = this.#view.dom.children[this.#inSight(0)?.[0] ?? 0]
    const top = first?.getBoundingClientRect().top ?? 0
    this.#width = width
    this.#heights = new BlockHeights(this.#view.state.doc, width)
    this.#layOut(nearby)
    const scroller = scrollContainersOf(this.#view.dom).find((each) => each.scrollHeight > each.clientHeight)
    scroller?.scrollBy(0, (first?.getBoundingClientRect().top ?? 0) - top)
  }

  #layOut(inSight?: BlockRange): void {
    const { count } = this.#heights
    this.#countAtLayout = count
    if (count < LONG_TEXT) {
      this.#setRules('')
      this.#laidOut = [[0, LONG_TEXT * 2]]
      return
    }
    this.#measure()
    // The first and last blocks are always included, because Ctrl+Home and Ctrl+End move the caret to a block with a
    // layout.
    const ends: BlockRange[] = [
      [0, 1],
      [count - 1, count],
    ]
    const seen = inSight ?? this.#inSight(1.5) ?? BEGINNING
    this.#laidOut = joinRanges([...ends, ...this.#aroundCaret(10), ...this.#wanted, seen], count)
    this.#wanted = []
    this.#setRules(
      gapsBetween(this.#laidOut)
        .map((gap) => this.#hide(gap))
        .join('\n'),
    )
  }

  /**
   * The style sheet is only attached while it has rules, because attaching or removing one invalidates the styles
   * of the whole page.
   */
  #setRules(rules: string): void {
    const sheets = document.adoptedStyleSheets
    const at = sheets.indexOf(this.#sheet)
    if (rules !== '') this.#sheet.replaceSync(rules)
    if (rules !== '' && at < 0) sheets.push(this.#sheet)
    if (rules === '' && at >= 0) sheets.splice(at, 1)
  }

  #hide([from, to]: BlockRange): string {
    // `:nth-child` counts from 1.
    return `${this.#selector} > :nth-child(n + ${from + 1}):nth-child(-n + ${to - 1}) { display: none }
${this.#selector} > :nth-child(${to}) { display: block; width: auto; height: ${this.#heights.sum(from, to)}px; margin: 0; padding: 0; border: 0; content-visibility: hidden }`
  }

  /** Measures the visible blocks before they are hidden. */
  #measure(): void {
    const { children } = this.#view.dom
    if (this.#laidOut.length === 0 || !this.#view.dom.offsetParent || children.length !== this.#heights.count) return
    const { width } = this.#view.dom.getBoundingClientRect()
    for (const [from, to] of this.#laidOut) {
      let top = (children[from - 1] ?? this.#view.dom).getBoundingClientRect()[from > 0 ? 'bottom' : 'top']
      for (let block = from; block < Math.min(to, children.length); block += 1) {
        const { bottom } = children[block]!.getBoundingClientRect()
        this.#heights.measured(block, bottom - top, width)
        top = bottom
      }
    }
  }

  /** Returns the visible blocks plus this number of window heights above and below. */
  #inSight(windows: number): BlockRange | undefined {
    const { top, height } = this.#view.dom.getBoundingClientRect()
    if (height === 0) return undefined
    const more = innerHeight * windows
    return [this.#heights.at(-top - more), this.#heights.at(-top + innerHeight + more) + 1]
  }

  /** Includes both ends of the selection, because the browser would move them to the nearest block with a layout. */
  #aroundCaret(more: number): BlockRange[] {
    const { $anchor, $head } = this.#view.state.selection
    return [$anchor, $head].map((end) => this.#clip([end.index(0) - more, end.index(0) + more + 1]))
  }

  #clip([from, to]: BlockRange): BlockRange {
    return [Math.max(0, from), Math.min(this.#heights.count, to)]
  }
}

const windows = new WeakMap<EditorView, LayoutWindow>()
const viewsByElement = new WeakMap<Element, EditorView>()

/** Call this before measuring or scrolling to a position that may be hidden. Not needed for the caret. */
export const revealPosition = (view: EditorView, position: number): boolean =>
  windows.get(view)?.reveal(position) ?? false

/**
 * Call this before scrolling to a DOM node that may be in a hidden block of an editor. Renders the block, and returns
 * the scroll behavior to use. Scrolling to a hidden block isn't animated, because blocks that are rendered on the way
 * would move the target.
 */
export function revealTextNode(node: Node): ScrollBehavior {
  const element = node.parentElement?.closest('[data-layout]')
  const view = element && viewsByElement.get(element)
  const wasHidden = view && revealPosition(view, view.posAtDOM(node, 0))
  return wasHidden || prefersReducedMotion() ? 'auto' : 'smooth'
}

/** Returns the top of a text block in the viewport. For a hidden block, returns the top of the hidden range. */
export function topOfBlock(block: Element): number {
  const view = block.parentElement && viewsByElement.get(block.parentElement)
  const placeholder = view && windows.get(view)?.placeholderOf(view.posAtDOM(block, 0))
  return (placeholder ?? block).getBoundingClientRect().top
}

export const WindowedLayout = Extension.create({
  name: 'windowedLayout',
  addProseMirrorPlugins() {
    const id = String((editors += 1))
    return [
      new Plugin({
        props: { attributes: { 'data-layout': id } },
        view: (view) => {
          const layout = new LayoutWindow(view, id)
          windows.set(view, layout)
          viewsByElement.set(view.dom, view)
          return layout
        },
      }),
    ]
  },
})
