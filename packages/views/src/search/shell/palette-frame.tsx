/*
 * Draws the palette's input, list and footer, and turns keys into highlight moves, selection and
 * steps back. The last entry of `stack` is the page shown; an empty stack means the start page. A
 * change of `pageKey` clears the highlight, scrolls to the top and, after a navigation, slides the
 * content in. The highlight is one stable object with its own store, so moving it doesn't rerender
 * the frame. Clicks are read in the capture phase, so `recordIntent` runs before a row's own click
 * handler.
 */
import { ADDS_SEVERAL } from '@quorvel/core/lib/text-field.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { Kbd } from '@quorvel/ui/components/kbd.tsx'
import { prefersReducedMotion, UI_EASE_OUT_CSS, UI_MOTION_DURATION } from '@quorvel/ui/lib/motion.ts'
import { ChevronRight, Search } from 'lucide-react'
import {
  type ComponentProps,
  Fragment,
  type KeyboardEvent,
  memo,
  useEffect,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { useStore } from 'zustand'
import { type ClickIntent, resolveClickIntent } from '../../navigation/click-intent.ts'
import { FollowersContext } from '../../pickers/long-list.tsx'
import { useCommandBarContexts } from '../command-bar-context.ts'
import { PageView } from '../pages/page-view.tsx'
import { useRootModel } from '../root/root-model.ts'
import { RootView } from '../root/root-view.tsx'
import { PaletteFooter } from './palette-footer.tsx'
import { createPaletteHighlight, type PaletteHighlight } from './palette-highlight.ts'
import { PaletteHighlightContext } from './palette-list.tsx'
import type { StackEntry } from './palette-types.ts'

interface PaletteFrameProps {
  /**
   * When this turns false, the observers below disconnect, so the list neither follows new rows
   * nor changes its height while the dialog closes.
   */
  active: boolean
  stack: readonly StackEntry[]
  setStack: (stack: readonly StackEntry[]) => void
  pageQuery: string
  setPageQuery: (query: string) => void
  recordIntent: (intent: ClickIntent) => void
}

/**
 * 1 goes deeper into the stack, -1 goes back, and 0 means that no navigation has happened yet.
 */
type Direction = -1 | 0 | 1

/** The palette's input, list and footer. */
export function PaletteFrame({ active, stack, setStack, pageQuery, setPageQuery, recordIntent }: PaletteFrameProps) {
  const { t } = useT('search')
  // Kept apart from `pageQuery`, so the start page still has its text when the user comes back
  // from a page.
  const [rootQuery, setRootQuery] = useState('')
  const entry = stack.at(-1)
  const query = entry ? pageQuery : rootQuery
  // Contains the depth as well as the type, so opening a page of the same type on top of another
  // still changes the key. For example, the key goes from `root` to `1:issue-labels`.
  const pageKey = entry ? `${stack.length}:${entry.page.type}` : 'root'

  const listId = useId()
  // The initialiser runs once per mount. The context value therefore keeps its identity, and its
  // consumers don't rerender just because the frame does.
  const [highlight] = useState(() => createPaletteHighlight(listId))
  const list = useRef<HTMLDivElement>(null)
  const content = useRef<HTMLDivElement>(null)
  const input = useRef<HTMLInputElement>(null)
  /** Whether the last press of Backspace left a page. */
  const hasLeftPage = useRef(false)
  const direction = useDirection(stack.length)

  useFollowFirstRow({ active, list, highlight, pageKey, query })
  useListHeight(active, list, content)
  // The scroll position is reset even when `direction` is 0. The input isn't remounted between
  // pages, so `autoFocus` can't bring the focus back after a click on a row; `focus` does that
  // here.
  useEffect(() => {
    if (list.current) list.current.scrollTop = 0
    if (direction === 0) return
    input.current?.focus()
    slideIn(content.current, direction)
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- runs for every page
  }, [pageKey, direction])

  const onKeyDown = (event: KeyboardEvent<HTMLDivElement>) => {
    // While an input method is composing, Enter and the arrow keys belong to it.
    if (isImeComposing(event.nativeEvent) || !list.current) return
    if (event.key === 'ArrowDown' || event.key === 'ArrowUp') {
      // Keeps the caret in the input from jumping to the start or end of the text.
      event.preventDefault()
      highlight.move(list.current, event.key === 'ArrowDown' ? 1 : -1)
    } else if (event.key === 'Enter') {
      event.preventDefault()
      const { metaKey, ctrlKey, shiftKey } = event
      // Dispatch a click with the same modifier keys, so that Enter and a click open a new tab in the same way.
      const click = new MouseEvent('click', { bubbles: true, cancelable: true, metaKey, ctrlKey, shiftKey })
      // A held Enter selects once. Its repeats are still prevented above, but don't act on a page
      // that the first press opened.
      if (!event.repeat) highlight.select(list.current, click)
    } else if (event.key === 'Backspace' && event.target === input.current) {
      // Holding the key leaves one page at most, and doesn't go on to delete the text of the previous page.
      if (!event.repeat) {
        // Decided on the first press and kept for the repeats. If the query is "ab", holding the
        // key deletes both letters and then stops at the empty query, without leaving the page. On
        // the start page this is false, so Backspace just edits.
        hasLeftPage.current = entry !== undefined && pageQuery === ''
        // `pageQuery` is empty at this point, so an underlying page opens without text and needs
        // no reset.
        if (hasLeftPage.current) setStack(stack.slice(0, -1))
      }
      if (hasLeftPage.current) event.preventDefault()
    }
  }
  return (
    <PaletteHighlightContext value={highlight}>
      <div
        role="presentation"
        data-qv="command-palette"
        className="flex min-h-0 flex-col"
        onKeyDown={onKeyDown}
        onPointerDownCapture={(event) => recordIntent(resolveClickIntent(event))}
        onClickCapture={(event) => recordIntent(resolveClickIntent(event))}
      >
        <div className="flex h-13 flex-none items-center gap-3 border-b pr-4 pl-4.5">
          {entry ? (
            <Breadcrumb key={pageKey} crumbs={entry.crumbs} isMoving={direction !== 0} />
          ) : (
            <Search size={18} className="flex-none text-faint-foreground" />
          )}
          <PaletteInput
            ref={input}
            highlight={highlight}
            listId={listId}
            {...(entry?.page.type === 'issue-labels' && ADDS_SEVERAL)}
            aria-label={t(($) => $.title)}
            placeholder={entry ? t(($) => $.page_placeholder) : t(($) => $.placeholder)}
            value={query}
            onChange={({ target }) => {
              highlight.scrollToTop(list.current)
              ;(entry ? setPageQuery : setRootQuery)(target.value)
            }}
          />
          <Kbd aria-hidden className="hidden sm:inline-flex">
            Esc
          </Kbd>
        </div>
        <div
          ref={list}
          id={listId}
          role="listbox"
          aria-label={t(($) => $.title)}
          className="max-h-[min(440px,55vh)] min-h-0 [overflow-anchor:none] overflow-x-hidden overflow-y-auto overscroll-contain scroll-py-1.5 transition-[height] duration-[140ms] ease-out"
        >
          <div ref={content} className="px-1.5 pt-1 pb-2">
            <FollowersContext value={highlight.followers}>
              {entry && <PageView key={pageKey} page={entry.page} query={pageQuery} />}
            </FollowersContext>
            <Root query={rootQuery} isShown={entry === undefined} />
          </div>
        </div>
        <PaletteFooter mode={entry ? 'page' : 'root'} />
      </div>
    </PaletteHighlightContext>
  )
}

/**
 * The start page. It stays mounted while a palette page is open, so that its results are there at once when the user
 * returns. Memoised, so that typing on a palette page doesn't search for the root's text again.
 */
const Root = memo(function Root({ query, isShown }: { query: string; isShown: boolean }) {
  // Runs even when `isShown` is false. Only the rows are left out then, while the model stays up
  // to date with the root's query and the contexts.
  const model = useRootModel(query, useCommandBarContexts(), { active: true })
  return isShown && <RootView model={model} />
})

/** Returns the direction of the last navigation between palette pages, for the animation. Initially 0. */
function useDirection(depth: number): Direction {
  // Remembers the depth for which the direction was worked out. Going from depth 0 to 1 gives 1,
  // and returning to 0 gives -1. Later renders at the same depth repeat the last direction, and a
  // palette that opens directly on a page starts with 0, so it doesn't slide in.
  const [last, setLast] = useState<{ depth: number; direction: Direction }>({ depth, direction: 0 })
  if (last.depth === depth) return last.direction
  const direction = depth > last.depth ? 1 : -1
  // Setting state during rendering makes React render again at once, before the children. That
  // pass finds the depths equal and returns the stored direction.
  setLast({ depth, direction })
  return direction
}

interface FollowFirstRow {
  active: boolean
  list: { readonly current: HTMLDivElement | null }
  highlight: PaletteHighlight
  pageKey: string
  query: string
}

/** Highlights the first row, also when results arrive later, until the user moves the highlight. */
function useFollowFirstRow({ active, list, highlight, pageKey, query }: FollowFirstRow): void {
  // oxlint-disable-next-line react/exhaustive-effect-dependencies -- runs for every page
  useLayoutEffect(() => highlight.clear(), [highlight, pageKey])
  // Has to come after the effect that clears the highlight, because effects run in the order of
  // their declaration: a new page first drops the old highlight, then follows its first row. A new
  // text runs only this effect.
  useLayoutEffect(() => {
    highlight.restart()
    if (active && list.current) highlight.followFirst(list.current)
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- runs for every page and every text
  }, [highlight, list, active, pageKey, query])
  // Rows can change without a new page or query, for example when a search answers late. The
  // observer reacts to rows being added or removed and to changes of the two listed attributes. It
  // doesn't call `restart`, which is left to the effect above.
  useEffect(() => {
    const element = list.current
    if (!active || !element) return undefined
    const rows = new MutationObserver(() => highlight.followFirst(element))
    const attributeFilter = ['aria-disabled', 'data-value']
    rows.observe(element, { childList: true, subtree: true, attributes: true, attributeFilter })
    return () => rows.disconnect()
  }, [highlight, list, active])
}

/** Sets the list's height in pixels when its rows change, because CSS can't animate automatic heights. */
function useListHeight(
  active: boolean,
  list: { readonly current: HTMLDivElement | null },
  content: { readonly current: HTMLDivElement | null },
): void {
  // Measures the inner element, whose height doesn't depend on the outer one, so setting the
  // height can't trigger the observer in a loop. The `max-h` class still applies: in a window 1000
  // pixels high, content of 600 pixels gives a list of 440 that scrolls. With reduced motion no
  // height is set, and the list sizes itself.
  useLayoutEffect(() => {
    const [outer, inner] = [list.current, content.current]
    if (!active || !outer || !inner || prefersReducedMotion()) return undefined
    const size = new ResizeObserver(() => {
      outer.style.height = `${inner.offsetHeight}px`
    })
    // Observing also reports the current size once, which sets the first height.
    size.observe(inner)
    return () => size.disconnect()
  }, [active, list, content])
}

function slideIn(content: HTMLElement | null, direction: Direction): void {
  if (prefersReducedMotion()) return
  // Going deeper starts 10 pixels to the right, going back 10 pixels to the left. The empty last
  // keyframe stands for the element's own style, so no end values are needed.
  content?.animate([{ opacity: 0, transform: `translateX(${direction * 10}px)` }, {}], {
    duration: UI_MOTION_DURATION.fast * 1000,
    easing: UI_EASE_OUT_CSS,
  })
}

function Breadcrumb({ crumbs, isMoving }: { crumbs: readonly string[]; isMoving: boolean }) {
  const { t } = useT('search')
  const element = useRef<HTMLElement>(null)
  // The parent passes `pageKey` as the key, so each page mounts a new breadcrumb and this runs
  // again. A layout effect starts the animation before the first paint, so the crumbs don't flash
  // in their final position.
  useLayoutEffect(() => {
    if (!isMoving || prefersReducedMotion()) return
    element.current?.animate([{ opacity: 0, transform: 'translateX(-6px)' }, {}], {
      duration: UI_MOTION_DURATION.fast * 1000,
      easing: UI_EASE_OUT_CSS,
    })
  }, [isMoving])
  return (
    <nav
      ref={element}
      aria-label={t(($) => $.breadcrumb_aria)}
      className="flex flex-none items-center gap-1 text-label text-muted-foreground"
    >
      {crumbs.map((crumb, index) => (
        <Fragment key={index}>
          <span className="max-w-40 truncate">{crumb}</span>
          <ChevronRight size={14} aria-hidden className="flex-none text-faint-foreground" />
        </Fragment>
      ))}
    </nav>
  )
}

/** A separate component, so that only the input rerenders when the highlight moves. */
function PaletteInput({
  highlight,
  listId,
  ...props
}: ComponentProps<'input'> & { highlight: PaletteHighlight; listId: string }) {
  // The focus stays in the input while the highlight moves, so `aria-activedescendant` tells
  // assistive technology which row is current. Without a highlighted value the attribute is left
  // out.
  const value = useStore(highlight.store, (state) => state.value)
  return (
    <input
      type="text"
      role="combobox"
      aria-expanded
      aria-controls={listId}
      aria-autocomplete="list"
      aria-activedescendant={value ? highlight.idOf(value) : undefined}
      autoComplete="off"
      autoCorrect="off"
      spellCheck={false}
      // oxlint-disable-next-line jsx-a11y/no-autofocus -- the dialog opens to be typed into
      autoFocus
      className="h-full min-w-0 flex-1 bg-transparent text-body-lg outline-none placeholder:text-faint-foreground"
      onFocus={({ target }) => target.setSelectionRange(target.value.length, target.value.length)}
      {...props}
    />
  )
}
