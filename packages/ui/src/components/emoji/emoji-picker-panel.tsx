import { cn } from '@quorvel/core/lib/cn.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { EmojiPicker as Base, type EmojiPickerListComponents } from 'frimousse'
import { Search } from 'lucide-react'
import { useCallback, useState } from 'react'
import { TooltipHint } from '../tooltip-hint.tsx'
import { InputGroup, InputGroupAddon } from '../input-group.tsx'
import { loadEmojiData } from './emoji-data.ts'
import { countEmoji, keepSkinTone, readEmojiHabits } from './emoji-habits.ts'

const cell = 'flex size-8 flex-none items-center justify-center rounded-sm text-[1.25rem] leading-none'
const caption = 'bg-popover px-1 pt-2 pb-1 text-caption font-medium text-faint-foreground'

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

const focusOnceShown = (field: HTMLInputElement | null) => field?.focus({ preventScroll: true })

/** All emojis with a search field. Loaded separately: use `EmojiPicker` instead. */
export function EmojiPickerPanel({ onSelect }: { onSelect: (emoji: string) => void }) {
  const { t } = useT('ui')
  const locale = useLocale()
  const [{ frequent, skinTone }] = useState(readEmojiHabits)
  const [query, setQuery] = useState('')
  const [isFailed, setFailed] = useState(false)
  const load = useCallback(async (wanted: string) => {
    try {
      return await loadEmojiData(wanted)
    } catch (error) {
      setFailed(true)
      throw error
    }
  }, [])
  const choose = (emoji: string) => {
    countEmoji(emoji)
    onSelect(emoji)
  }
  if (isFailed) return <p className="p-4 text-center text-label font-normal">{t(($) => $.emoji.failed)}</p>
  return (
    <Base.Root
      locale={locale}
      resolveEmojiData={load}
      skinTone={skinTone}
      columns={9}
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
            onChange={(event) => setQuery(event.target.value)}
            aria-label={t(($) => $.emoji.search)}
            placeholder={t(($) => $.emoji.search)}
            className="h-full min-w-0 flex-1 appearance-none bg-transparent px-2 text-label font-normal outline-none [&::-webkit-search-cancel-button]:hidden"
          />
        </InputGroup>
        <Base.SkinTone>
          {({ skinTone: current, setSkinTone, skinToneVariations }) => {
            const index = skinToneVariations.findIndex((variation) => variation.skinTone === current)
            const next = skinToneVariations[(index + 1) % skinToneVariations.length]
            return (
              <TooltipHint label={t(($) => $.emoji.skin_tone)}>
                <button
                  type="button"
                  aria-label={t(($) => $.emoji.skin_tone)}
                  className={cn(cell, 'size-(--button-height-sm) text-[1.125rem] hover:bg-accent')}
                  onClick={() => {
                    if (!next) return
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
      <Base.Viewport className="relative min-h-0 flex-1 px-2 outline-none">
        <Base.Loading className="absolute inset-0 grid place-items-center text-label font-normal text-muted-foreground">
          {t(($) => $.emoji.loading)}
        </Base.Loading>
        <Base.Empty className="absolute inset-0 grid place-items-center text-label font-normal text-muted-foreground">
          {t(($) => $.emoji.none)}
        </Base.Empty>
        <Base.List className="pb-2 select-none" components={parts} />
      </Base.Viewport>
    </Base.Root>
  )
}
