import { cn } from '@quorvel/core/lib/cn.ts'
import type { ReactNode } from 'react'

/** The colour of the lines that connect the cards. */
const wire = 'border-faint-foreground'

/** A card in the illustration of a slide. */
export const IntroArtCard = ({ className, children }: { className?: string; children: ReactNode }) => (
  <div
    className={cn(
      'flex min-h-9 w-full items-center gap-2 rounded-md border border-surface-border bg-surface px-3 py-1.5 text-label shadow-surface',
      '[&>svg]:size-4 [&>svg]:flex-none [&>svg:not([data-slot=spinner])]:text-muted-foreground',
      className,
    )}
  >
    {children}
  </div>
)

/** A tag at the end of an `IntroArtCard`. */
export const IntroArtTag = ({ className, children }: { className?: string; children: ReactNode }) => (
  <span
    className={cn(
      'ml-auto flex-none rounded-xs bg-muted px-1.5 py-0.5 text-micro whitespace-nowrap text-muted-foreground',
      className,
    )}
  >
    {children}
  </span>
)

const IntroArtArrowhead = ({ className }: { className: string }) => (
  <svg viewBox="0 0 8 6" className={cn('absolute bottom-0 h-1.5 w-2 fill-faint-foreground', className)}>
    <path d="M0 0h8L4 6z" />
  </svg>
)

/** A line that connects two cards, one below the other. */
export const IntroArtConnector = ({ label }: { label?: string }) => (
  <div className="relative h-6 w-full flex-none">
    <span
      className={cn('absolute top-0 bottom-[5px] left-1/2 -translate-x-1/2 border-l-[1.5px] border-dashed', wire)}
    />
    <IntroArtArrowhead className="left-1/2 -translate-x-1/2" />
    {label && (
      <span className="absolute top-1/2 left-[calc(50%+0.625rem)] -translate-y-1/2 rounded-xs bg-brand-wash px-1.5 py-0.5 text-micro whitespace-nowrap text-brand">
        {label}
      </span>
    )}
  </div>
)

/** A line from one card that splits to connect two cards below it. */
export const IntroArtFork = () => (
  <div className="relative h-6 w-full flex-none">
    <span className={cn('absolute top-0 left-1/2 h-2.5 -translate-x-1/2 border-l-[1.5px]', wire)} />
    <span
      className={cn('absolute top-2.5 right-1/4 bottom-[5px] left-1/4 rounded-t-sm border-[1.5px] border-b-0', wire)}
    />
    {/* Centred under the legs: half of the arrowhead less half of the line. */}
    <IntroArtArrowhead className="left-[calc(25%-3.25px)]" />
    <IntroArtArrowhead className="right-[calc(25%-3.25px)]" />
  </div>
)
