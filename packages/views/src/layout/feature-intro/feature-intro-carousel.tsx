/*
 * Shows a row of slides and moves it sideways, with the index of the current slide as its only
 * state. Dots, arrow buttons and arrow keys all go through `goTo`, which limits the index and sets
 * the state; the track's offset, each slide's opacity and the buttons' disabled state then follow
 * from it. Slides other than the current one stay mounted but are inert, so neither the focus nor
 * a screen reader can get to them.
 */
import { clamp } from '@quorvel/core/lib/clamp.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useState, type KeyboardEvent, type ReactNode } from 'react'

export interface IntroSlide {
  /**
   * Serves as the React key of both the slide and its dot, so it must be unique within a carousel.
   */
  id: string
  title: string
  description: string
  /** A decorative illustration, built from the components in `intro-art.tsx`. */
  art: ReactNode
}

interface FeatureIntroCarouselProps {
  /** The carousel's accessible name. */
  label: string
  /**
   * Shown in array order. A single slide is rendered without dots and arrow buttons.
   */
  slides: readonly IntroSlide[]
}

/** A carousel of slides. Part of the next slide is visible at the right edge. */
export function FeatureIntroCarousel({ label, slides }: FeatureIntroCarouselProps) {
  const { t } = useT('layout')
  const [current, setCurrent] = useState(0)
  const last = slides.length - 1
  // Limits the index, so callers can pass `current - 1` or `current + 1` without checking the
  // ends. With three slides, `goTo(3)` stays at 2. The arrow keys depend on this, since they still
  // arrive while a button is disabled.
  const goTo = (index: number) => setCurrent(clamp(index, 0, last))
  // Gets the keys that bubble up from the focused element inside. The group itself has no tab
  // stop, so the arrow keys work only while the focus is on something in it, such as a dot.
  const handleKey = (event: KeyboardEvent) => {
    // Other keys have no entry and give undefined. They return before `preventDefault`, so that
    // Tab, Enter and Space keep their normal effect on the buttons.
    const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key]
    if (step === undefined) return
    event.preventDefault()
    goTo(current + step)
  }
  // Each slide is as wide as the track, and `gap-6` adds 1.5rem, so slide 2 starts at 2 * (100% +
  // 1.5rem) and the track moves left by that amount. The gap and the 1.5rem in the transform must
  // change together. Nothing here clips the track: the next slide shows through at 40% opacity,
  // the others are transparent, and cutting off what reaches beyond the edge is left to the
  // container.
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- the keys of the buttons inside
    <div
      role="group"
      aria-roledescription={t(($) => $.feature_intro.carousel)}
      aria-label={label}
      onKeyDown={handleKey}
      className="w-full max-w-90"
    >
      <div
        className="flex gap-6 transition-transform duration-300 ease-out motion-reduce:transition-none"
        style={{ transform: `translateX(calc(${-current} * (100% + 1.5rem)))` }}
      >
        {slides.map((slide, index) => (
          <div
            key={slide.id}
            role="group"
            aria-roledescription={t(($) => $.feature_intro.slide)}
            aria-label={t(($) => $.feature_intro.slide_position, { current: index + 1, total: slides.length })}
            aria-hidden={index !== current}
            inert={index !== current}
            className={cn(
              'w-full flex-none overflow-hidden rounded-card border border-surface-border bg-surface shadow-surface',
              'transition-opacity duration-300 ease-out motion-reduce:transition-none',
              index !== current && (index === current + 1 ? 'opacity-40' : 'opacity-0'),
            )}
          >
            <div
              aria-hidden
              className="grid h-64 place-items-center overflow-hidden border-b bg-[color-mix(in_oklab,var(--brand-wash)_50%,var(--surface))] bg-[radial-gradient(circle,color-mix(in_oklab,var(--foreground)_10%,transparent)_1px,transparent_1px)] bg-size-[16px_16px] p-5"
            >
              {slide.art}
            </div>
            <div className="p-4">
              <h3 className="text-title-sm">{slide.title}</h3>
              <p className="mt-1 text-label font-normal text-pretty text-muted-foreground">{slide.description}</p>
            </div>
          </div>
        ))}
      </div>
      {slides.length > 1 && (
        <div className="mt-3 flex items-center justify-between">
          <div className="-ml-1 flex items-center">
            {slides.map((slide, index) => (
              <button
                key={slide.id}
                type="button"
                aria-label={t(($) => $.feature_intro.go_to_slide, { index: index + 1 })}
                aria-current={index === current}
                onClick={() => goTo(index)}
                className="group grid h-6 place-items-center rounded-xs px-1"
              >
                <span className="h-1.5 w-1.5 rounded-full bg-input transition-[width,background-color] group-hover:bg-muted-foreground group-aria-[current=true]:w-5 group-aria-[current=true]:bg-foreground motion-reduce:transition-none" />
              </button>
            ))}
          </div>
          <div className="-mr-1.5 flex items-center gap-1">
            <IconButton
              label={t(($) => $.feature_intro.previous)}
              disabled={current === 0}
              // A disabled button would normally lose the focus, and the arrow keys would stop working at the first and
              // last slide.
              focusableWhenDisabled
              onClick={() => goTo(current - 1)}
            >
              <ChevronLeft />
            </IconButton>
            <IconButton
              label={t(($) => $.feature_intro.next)}
              disabled={current === last}
              focusableWhenDisabled
              onClick={() => goTo(current + 1)}
            >
              <ChevronRight />
            </IconButton>
          </div>
        </div>
      )}
    </div>
  )
}
