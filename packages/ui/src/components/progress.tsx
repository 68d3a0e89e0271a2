import { Progress as Base } from '@base-ui/react/progress'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { PlainClass } from '../lib/plain-class.ts'

/** A progress bar. Children, such as a label and a value, are shown above it. */
export function Progress({ className, children, ...props }: PlainClass<Base.Root.Props>) {
  return (
    <Base.Root
      data-slot="progress"
      className={cn('flex flex-wrap items-baseline gap-x-3 gap-y-2', className)}
      {...props}
    >
      {children}
      <ProgressTrack>
        <ProgressIndicator />
      </ProgressTrack>
    </Base.Root>
  )
}

export function ProgressTrack({ className, ...props }: PlainClass<Base.Track.Props>) {
  return (
    <Base.Track
      data-slot="progress-track"
      className={cn('h-1 w-full overflow-x-hidden rounded-full bg-foreground/40', className)}
      {...props}
    />
  )
}

export function ProgressIndicator({ className, ...props }: PlainClass<Base.Indicator.Props>) {
  return (
    <Base.Indicator
      data-slot="progress-indicator"
      className={cn('h-full rounded-full bg-primary transition-[width] motion-reduce:transition-none', className)}
      {...props}
    />
  )
}

export function ProgressLabel({ className, ...props }: PlainClass<Base.Label.Props>) {
  return <Base.Label data-slot="progress-label" className={cn('text-body font-medium', className)} {...props} />
}

export function ProgressValue({ className, ...props }: PlainClass<Base.Value.Props>) {
  return (
    <Base.Value
      data-slot="progress-value"
      className={cn('ml-auto text-label font-normal text-muted-foreground tabular-nums', className)}
      {...props}
    />
  )
}
