/*
 * Lets a person find an emoji by browsing, searching or picking one they use often. The library's
 * root asks `load` for the data of the locale, and `load` also keeps the emojis in state so that
 * the panel can rank matches itself. With a blank query or without data the library's own list is
 * shown; otherwise `EmojiSearchResults` replaces it, and the keys typed in the search field move
 * `active` through it. A click in any of the lists and Enter in the results end in `choose`, which
 * counts the emoji and passes it on.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { EmojiPicker as Base, type EmojiData, type EmojiPickerListComponents } from 'frimousse'
import { Search } from 'lucide-react'
import { useCallback, useId, useMemo, useState, type KeyboardEvent } from 'react'
import { TooltipHint } from '../tooltip-hint.tsx'
import { InputGroup, InputGroupAddon } from '../input-group.tsx'
import { loadEmojiData } from './emoji-data.ts'
import { countEmoji, keepSkinTone, readEmojiHabits } from './emoji-habits.ts'
import { COLUMNS, EmojiSearchResults } from './emoji-search-results.tsx'
import { searchEmojis } from './search-emojis.ts'

/**
 * Nine of these cells take 72 spacing units, and with the left padding of 2 they fit into the
 * panel's 76. The search results wrap by width, so a larger cell would put fewer than nine in a
 * row while the up and down keys still move by `COLUMNS`.
 */
const cell = 'flex size-8 flex-none items-center justify-center rounded-sm text-[1.25rem] leading-none'
const caption = 'bg-popover px-1 pt-2 pb-1 text-caption font-medium text-faint-foreground'

/**
 * Defined outside the panel so that the component types stay the same between renders. If they
 * were created while rendering, React would mount the whole list again each time.
 */
const parts: EmojiPickerListComponents = {
  CategoryHeader: ({ category, className, ...props }) => (
    <div className={cn(caption, className)} {...props}>
      {category.label}
    </div>
  ),
  Row: ({ className, ...props }) => <div className={cn('scroll-my-1', className)} {...props} />,
  Emoji: ({ emoji, className, ...props }) => (
    <button type="button" className={cn(cell, 'data-active:bg-accent', className)} {...props}>
      {emoji.emoji}
    </button>
  ),
}

/** Rendering more would slow down typing, and nobody looks through them: the next letter shortens the list. */
const MOST_RESULTS = 20 * COLUMNS

/** How far each key moves in the search results. */
const steps: Partial<Record<string, number>> = {
  ArrowLeft: -1,
  ArrowRight: 1,
  ArrowUp: -COLUMNS,
  ArrowDown: COLUMNS,
}

/**
 * A constant function, so React calls it when the field appears and not after each render, which
 * an inline ref would cause. On removal it gets null, hence the `?.`.
 */
const focusOnceShown = (field: HTMLInputElement | null) => field?.focus({ preventScroll: true })

/** All emojis with a search field. Loaded separately: use `EmojiPicker` instead. */
export function EmojiPickerPanel({ onSelect }: { onSelect: (emoji: string) => void }) {
  const { t } = useT('ui')
  const locale = useLocale()
  // Read once when the panel mounts. The frequent row therefore keeps its order while the panel is
  // open, and new counts show up the next time it is mounted.
  const [{ frequent, skinTone: usualSkinTone }] = useState(readEmojiHabits)
  const [skinTone, setSkinTone] = useState(usualSkinTone)
  const [emojis, setEmojis] = useState<EmojiData['emojis']>([])
  const [query, setQuery] = useState('')
  const [active, setActive] = useState(0)
  const resultsId = useId()
  const [isFailed, setFailed] = useState(false)
  const load = useCallback(async (wanted: string) => {
    try {
      const data = await loadEmojiData(wanted)
      // The library needs the returned data for its list, while this copy feeds `searchEmojis`.
      setEmojis(data.emojis)
      return data
    } catch (error) {
      setFailed(true)
      // Thrown again so that the library sees the failure too, instead of a load that ends without
      // data.
      throw error
    }
  }, [])
  const choose = (emoji: string) => {
    // Counted by the exact text, so the same emoji in two skin tones has two counts. This comes
    // before `onSelect`, which may close the panel.
    countEmoji(emoji)
    onSelect(emoji)
  }
  // The library's own search shows the matches by category, where the best one is rarely the first.
  const results = useMemo(
    () =>
      searchEmojis(emojis, query)
        .slice(0, MOST_RESULTS)
        .map(({ emoji, label, skins }) => ({
          label,
          emoji: (skinTone !== 'none' && skins?.[skinTone]) || emoji,
        })),
    [emojis, query, skinTone],
  )
  // Until the data has arrived, a typed query leaves the library's list in place, which shows the
  // loading text. Afterwards a query such as "?" does count as searching, and the results say that
  // nothing was found.
  const isSearching = query.trim() !== '' && emojis.length > 0
  const handleSearchKey = (event: KeyboardEvent) => {
    const step = steps[event.key]
    // Other keys, such as letters, pass through unchanged, so typing continues.
    if (!isSearching || (step === undefined && event.key !== 'Enter')) return
    event.stopPropagation() // the library would handle it for its own list
    // While an input method composes text, arrows and Enter belong to its suggestions, so their
    // default action must stay.
    if (event.nativeEvent.isComposing) return
    // Otherwise the arrows would also move the text cursor in the field.
    event.preventDefault()
    const chosen = results[active]
    // Enter is the one key without a step that gets here; with no results it does nothing. For the
    // arrows, take 20 results: down from 15 gives 24 and stops at 19, while up from 4 gives -5 and
    // is ignored.
    if (step === undefined) {
      if (chosen) choose(chosen.emoji)
    } else if (active + step >= 0) setActive(Math.min(active + step, results.length - 1))
  }
  // Must stay below the hooks, because React needs the same hooks in each render.
  if (isFailed) return <p className="p-4 text-center text-label font-normal">{t(($) => $.emoji.failed)}</p>
  return (
    <Base.Root
      locale={locale}
      resolveEmojiData={load}
      skinTone={skinTone}
      columns={COLUMNS}
      className="isolate flex h-80 w-76 flex-col"
      onEmojiSelect={({ emoji }) => choose(emoji)}
    >
      <div className="flex items-center gap-1 p-2 pb-1">
        <InputGroup className="h-(--button-height-sm)">
          <InputGroupAddon>
            <Search size={14} />
          </InputGroupAddon>
          <Base.Search
            ref={focusOnceShown}
            data-slot="input-group-control"
            value={query}
            onChange={(event) => {
              setQuery(event.target.value)
              // The new query has a new order, so the highlight returns to the best match. With
              // the old index, Enter would select an arbitrary result.
              setActive(0)
            }}
            onKeyDown={handleSearchKey}
            aria-controls={isSearching ? resultsId : undefined}
            aria-activedescendant={isSearching && results.length > 0 ? `${resultsId}-${active}` : undefined}
            aria-label={t(($) => $.emoji.search)}
            placeholder={t(($) => $.emoji.search)}
            className="h-full min-w-0 flex-1 appearance-none bg-transparent px-2 text-label font-normal outline-none [&::-webkit-search-cancel-button]:hidden"
          />
        </InputGroup>
        <Base.SkinTone>
          {({ skinToneVariations }) => {
            const index = skinToneVariations.findIndex((variation) => variation.skinTone === skinTone)
            // The last variation wraps around to the first: with six, index 5 gives 6 % 6 = 0. A
            // skin tone that isn't in the list has index -1 and also leads to the first. With an
            // empty list the index is NaN and `next` is undefined, which the click handler checks.
            const next = skinToneVariations[(index + 1) % skinToneVariations.length]
            return (
              <TooltipHint label={t(($) => $.emoji.skin_tone)}>
                <button
                  type="button"
                  aria-label={t(($) => $.emoji.skin_tone)}
                  className={cn(cell, 'size-(--button-height-sm) text-[1.125rem] hover:bg-accent')}
                  onClick={() => {
                    if (!next) return
                    // The state updates the lists now; the stored value is for the next time the
                    // panel mounts.
                    setSkinTone(next.skinTone)
                    keepSkinTone(next.skinTone)
                  }}
                >
                  {skinToneVariations[index]?.emoji}
                </button>
              </TooltipHint>
            )
          }}
        </Base.SkinTone>
      </div>
      {frequent.length > 0 && !query && (
        <div role="group" aria-label={t(($) => $.emoji.frequent)} className="px-2">
          <div className={cn(caption, 'pt-1')}>{t(($) => $.emoji.frequent)}</div>
          <div className="flex flex-wrap">
            {frequent.map((emoji) => (
              <button key={emoji} type="button" className={cn(cell, 'hover:bg-accent')} onClick={() => choose(emoji)}>
                {emoji}
              </button>
            ))}
          </div>
        </div>
      )}
      {isSearching ? (
        <EmojiSearchResults id={resultsId} emojis={results} active={active} onSelect={choose} className={cell} />
      ) : (
        <Base.Viewport className="relative min-h-0 flex-1 pl-2 outline-none">
          <Base.Loading className="absolute inset-0 grid place-items-center text-label font-normal text-muted-foreground">
            {t(($) => $.emoji.loading)}
          </Base.Loading>
          <Base.List className="pb-2 select-none" components={parts} />
        </Base.Viewport>
      )}
    </Base.Root>
  )
}
