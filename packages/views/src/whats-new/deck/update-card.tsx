/*
 * Renders one highlight of a release as a card with picture, text and buttons. It holds no state:
 * the deck passes the front index in, and the buttons report back through onNext, onSelect and
 * onFinish. Cards behind the front one are rendered in full but made inert, so they can slide
 * forward without being built first.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { ArrowRight, X } from 'lucide-react'
import { useId, type Ref } from 'react'
import type { DeckCard } from '../deck-rules.ts'
import { HighlightActionButton } from '../highlight-action-button.tsx'
import { HeroFrame } from '../pictures/hero-frame.tsx'
import { formatReleaseDate, highlightCopy, versionLabel } from '../releases.ts'

interface UpdateCardProps {
  card: DeckCard
  /** Only the front card is interactive. */
  front: boolean
  /**
   * Number of cards in the deck. With a single card the page dots are left out.
   */
  count: number
  /** Index of the front card. */
  index: number
  /**
   * Null for cards behind, so that the deck's ref always means the front card's button.
   */
  primaryRef: Ref<HTMLButtonElement>
  /**
   * Also called on the last card, where the deck finishes instead of moving on.
   */
  onNext: () => void
  onSelect: (index: number) => void
  onFinish: () => void
}

export function UpdateCard({ card, front, count, index, primaryRef, onNext, onSelect, onFinish }: UpdateCardProps) {
  const { t } = useT('layout')
  const locale = useLocale()
  // Several cards are in the page at once, so a fixed id would make their labels point to the
  // wrong title.
  const titleId = useId()
  const { release, highlight, hero } = card
  const { title, body } = highlightCopy(highlight, t)
  // Derived from the front index, not from this card's own place, so all cards of the deck agree.
  // With 3 cards it turns true at index 2, and the button reads "done" and loses its arrow.
  const isLast = index === count - 1
  // Inert takes the buttons of covered cards out of the tab order and blocks clicks on them;
  // aria-hidden hides their text from screen readers. The action button also finishes the deck
  // once it is done.
  return (
    <div role="group" aria-labelledby={titleId} aria-hidden={!front} inert={!front}>
      <div className="relative">
        <HeroFrame hero={hero} />
        <Button
          variant="outline"
          size="icon-xs"
          aria-label={t(($) => $.whats_new.panel.close)}
          className="absolute top-3 right-3"
          onClick={onFinish}
        >
          <X />
        </Button>
      </div>
      <div className="p-4">
        <p className="flex items-center gap-1.5 text-caption text-muted-foreground">
          <span className="font-medium text-brand">{t(($) => $.whats_new.deck.tag)}</span>
          {versionLabel(release.version)} · {formatReleaseDate(release.date, locale)}
        </p>
        <h2 id={titleId} className="mt-1.5 text-title text-pretty">
          {title}
        </h2>
        <p className="mt-1 text-pretty text-muted-foreground">{body}</p>
        <div className="mt-4 flex items-center justify-end gap-2">
          {count > 1 && <Dots count={count} index={index} onSelect={onSelect} />}
          {highlight.action && <HighlightActionButton action={highlight.action} onDone={onFinish} />}
          <Button ref={primaryRef} size="sm" onClick={onNext}>
            {isLast ? t(($) => $.whats_new.deck.done) : t(($) => $.whats_new.deck.next)}
            {!isLast && <ArrowRight />}
          </Button>
        </div>
      </div>
    </div>
  )
}

interface DotsProps {
  count: number
  index: number
  /**
   * Receives a zero-based index, unlike the page number in the label.
   */
  onSelect: (index: number) => void
}

const Dots = ({ count, index, onSelect }: DotsProps) => {
  const { t } = useT('layout')
  // The label counts from 1, so dot 0 of 3 is announced as page 1 of 3. The button is taller than
  // the mark inside it, which gives a larger target to click, and the current mark is wider, so
  // colour isn't the only cue.
  return (
    <div className="mr-auto flex items-center">
      {Array.from({ length: count }, (_, dot) => (
        <button
          key={dot}
          type="button"
          aria-label={t(($) => $.whats_new.deck.page, { current: dot + 1, total: count })}
          aria-current={dot === index ? 'step' : undefined}
          className="group/dot grid h-6 place-items-center rounded-xs px-0.5"
          onClick={() => onSelect(dot)}
        >
          <span
            className={cn(
              'h-1.5 rounded-full transition-[width,background-color] duration-200 motion-reduce:transition-none',
              dot === index ? 'w-4 bg-brand' : 'w-1.5 bg-input group-hover/dot:bg-muted-foreground',
            )}
          />
        </button>
      ))}
    </div>
  )
}
