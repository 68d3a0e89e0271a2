/*
 * Shows the search field of the issue page with its match count and its previous, next and close
 * buttons. It holds no search state: typing, keys and clicks call functions of the `find` object,
 * whose new query, count and index come back through props. The outer part handles appearing and
 * leaving, the inner part the controls.
 */
import './find.css'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { ChevronDown, ChevronUp, Search, X } from 'lucide-react'
import type { KeyboardEvent } from 'react'
import { usePresence } from '../../../popups/use-presence.ts'
import type { InPageFind } from './use-in-page-find.ts'

export function FindBar({ find }: { find: InPageFind }) {
  // Presence can outlast `find.open`, which leaves time for the leaving transition. The bar is
  // inert during it, so a closing bar takes no focus or clicks.
  const { ref, presence } = usePresence<HTMLDivElement>(find.open)
  return (
    presence && (
      <div
        ref={ref}
        role="search"
        data-find-ignore=""
        data-presence={presence}
        inert={!find.open}
        className="flex w-80 items-center gap-0.5 rounded-card border border-surface-border bg-surface-raised py-1 pr-1 pl-3 shadow-floating transition-[opacity,translate,scale] data-[presence=entering]:starting:-translate-y-1.5 data-[presence=entering]:starting:scale-98 data-[presence=entering]:starting:opacity-0 data-[presence=leaving]:-translate-y-1 data-[presence=leaving]:scale-98 data-[presence=leaving]:opacity-0 data-[presence=leaving]:duration-(--duration-micro) data-[presence=leaving]:ease-in motion-reduce:transition-none"
      >
        <FindControls find={find} />
      </div>
    )
  )
}

function FindControls({ find }: { find: InPageFind }) {
  const { t } = useT('issues')
  const { query, matchCount, activeIndex, inputRef, setQuery, goNext, goPrev, closeFind } = find
  const onKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    // While an input method is composing, Enter confirms the composed text and Escape cancels it,
    // so neither may step or close. Keys other than these two keep their normal effect in the
    // field.
    if (isImeComposing(event.nativeEvent) || !['Enter', 'Escape'].includes(event.key)) return
    event.preventDefault()
    // Enter goes to the next match and Shift+Enter to the previous one.
    if (event.key === 'Escape') closeFind()
    else if (event.shiftKey) goPrev()
    else goNext()
  }
  const placeholder = t(($) => $.detail.find.placeholder)
  // Also true for a blank query without matches, so the status checks the query first and stays
  // empty instead of reporting no matches. The index counts from zero: index 0 of 12 matches is
  // shown as 1 of 12.
  const hasNone = matchCount === 0
  return (
    <>
      <Search size={14} aria-hidden className="flex-none text-muted-foreground" />
      <input
        ref={inputRef}
        value={query}
        placeholder={placeholder}
        aria-label={placeholder}
        onChange={({ target }) => setQuery(target.value)}
        onKeyDown={onKeyDown}
        className="h-7 min-w-0 flex-1 bg-transparent px-2 text-label font-normal outline-none placeholder:text-faint-foreground"
      />
      <span role="status" className="mr-1 flex-none text-caption text-muted-foreground tabular-nums">
        {query.trim() !== '' &&
          (hasNone
            ? t(($) => $.detail.find.no_matches)
            : t(($) => $.detail.find.count, { current: activeIndex + 1, total: matchCount }))}
      </span>
      <IconButton
        size="icon-xs"
        tooltipSide="bottom"
        label={t(($) => $.detail.find.previous)}
        disabled={hasNone}
        onClick={goPrev}
      >
        <ChevronUp />
      </IconButton>
      <IconButton
        size="icon-xs"
        tooltipSide="bottom"
        label={t(($) => $.detail.find.next)}
        disabled={hasNone}
        onClick={goNext}
      >
        <ChevronDown />
      </IconButton>
      <IconButton size="icon-xs" tooltipSide="bottom" label={t(($) => $.detail.find.close)} onClick={closeFind}>
        <X />
      </IconButton>
    </>
  )
}
