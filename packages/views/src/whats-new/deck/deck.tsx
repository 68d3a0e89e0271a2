/*
 * Shows the cards as a stack, with one index as the only navigation state. Each card's offset from
 * that index decides its position, its veil and whether it is interactive. Buttons, page dots,
 * arrow keys and a click on the card behind all move through show(), and going past the last card
 * with the main button calls onFinish. All cards stay mounted, so their heights can be measured
 * and their moves animated.
 */
import { clamp } from '@quorvel/core/lib/clamp.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useRef, useState, type KeyboardEvent } from 'react'
import { flushSync } from 'react-dom'
import type { DeckCard } from '../deck-rules.ts'
import { deckStyle } from './deck-style.ts'
import { UpdateCard } from './update-card.tsx'
import { useHeights } from './use-heights.ts'

/** Dims the cards behind the front one, by their distance from it. */
const veils = ['opacity-0', 'opacity-28', 'opacity-56']

interface DeckProps {
  cards: readonly DeckCard[]
  /** Plays the closing animation. */
  leaving?: boolean
  /** Hides the deck without losing the current card. */
  hidden?: boolean
  onFinish: () => void
  className?: string
}

export default function Deck({ cards, leaving = false, hidden = false, onFinish, className = '' }: DeckProps) {
  const { t } = useT('layout')
  const deck = useRef<HTMLElement>(null)
  const primary = useRef<HTMLButtonElement>(null)
  const [index, setIndex] = useState(0)
  // One measured height per card; refOf(place) attaches the measurement to the card's content.
  const [heights, refOf] = useHeights(cards.length)
  // Cards behind take this height too, so a taller one doesn't stick out. Before it is measured it
  // is 0, and the section then gets no fixed height.
  const front = heights[index] ?? 0

  // Wanted positions outside the deck are clamped: with 3 cards, 3 becomes 2 and -1 becomes 0. At
  // either end the arrow keys thus do nothing.
  const show = (wanted: number) => {
    const next = clamp(wanted, 0, cards.length - 1)
    if (next === index) return
    // Read before the index changes, because the old front card then becomes inert and loses
    // focus. Without this check, a deck that the user isn't in would steal the focus.
    const hadFocus = deck.current?.contains(document.activeElement) ?? false
    // Commits at once, so that the primary ref already points to the new front card's button on
    // the next line. A normal update would still focus the old one.
    flushSync(() => setIndex(next))
    if (hadFocus) primary.current?.focus({ preventScroll: true })
  }

  const onKeyDown = (event: KeyboardEvent) => {
    const actions: Partial<Record<string, () => void>> = {
      ArrowRight: () => show(index + 1),
      ArrowLeft: () => show(index - 1),
      Escape: onFinish,
    }
    // Other keys, such as Tab and Enter, pass through untouched. Handled ones stop here, so that
    // Escape doesn't also reach a handler further out.
    const act = actions[event.key]
    if (!act) return
    event.preventDefault()
    event.stopPropagation()
    act()
  }
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- it handles keys that bubble up from the buttons inside
    <section
      ref={deck}
      aria-label={t(($) => $.whats_new.trigger)}
      data-slot="whats-new-deck"
      hidden={hidden}
      className={cn(
        'transition-[opacity,translate,height] duration-300 motion-reduce:transition-none starting:translate-y-3 starting:opacity-0',
        leaving && 'translate-y-3 opacity-0',
        className,
      )}
      style={{ height: front || undefined }}
      onKeyDown={onKeyDown}
    >
      {cards.map((card, place) => {
        // Negative for cards already read, 0 for the front one. With index 1 of 3 cards the
        // offsets are -1, 0 and 1; only the card at offset 1 reacts to a click on its veil.
        const offset = place - index
        return (
          <div
            key={`${card.release.version}:${card.highlight.id}`}
            className={cn(
              'absolute right-0 bottom-0 w-full overflow-hidden rounded-card border border-surface-border bg-surface-raised shadow-floating',
              'transition-[transform,opacity,height] duration-300 ease-out motion-reduce:transition-none',
              offset < 0 && 'pointer-events-none',
            )}
            style={deckStyle(offset, offset === 0 ? (heights[place] ?? 0) : front)}
          >
            <div ref={refOf(place)}>
              <UpdateCard
                card={card}
                front={offset === 0}
                count={cards.length}
                index={index}
                primaryRef={offset === 0 ? primary : null}
                onNext={() => (index === cards.length - 1 ? onFinish() : show(index + 1))}
                onSelect={show}
                onFinish={onFinish}
              />
            </div>
            {offset > 0 && (
              // A shortcut for the pointer only: the keyboard has the arrow keys and the page dots.
              <div
                aria-hidden
                className={cn('absolute inset-0 bg-surface-raised', veils[Math.min(offset, 2)])}
                onClick={() => offset === 1 && show(place)}
              />
            )}
          </div>
        )
      })}
    </section>
  )
}
