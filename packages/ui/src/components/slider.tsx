import { Slider as Base } from '@base-ui/react/slider'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { PlainClass } from '../lib/plain-class.ts'

export type SliderProps = PlainClass<Base.Root.Props>

/** Renders one thumb for each value, or a full range if no value is given. */
export function Slider({
  value,
  defaultValue,
  min = 0,
  max = 100,
  'aria-label': label,
  className,
  ...props
}: SliderProps) {
  const initial = value === undefined ? (defaultValue ?? [min, max]) : defaultValue
  const shown = value ?? initial
  const thumbs = typeof shown === 'object' ? shown.length : 1
  return (
    <Base.Root
      data-slot="slider"
      {...{ value, min, max }}
      defaultValue={initial}
      thumbAlignment="edge"
      className={cn(
        'data-disabled:opacity-50 data-[orientation=horizontal]:w-full data-[orientation=vertical]:h-full',
        className,
      )}
      {...props}
    >
      <Base.Control
        className={cn(
          'flex touch-none items-center select-none data-[orientation=horizontal]:h-5 data-[orientation=horizontal]:w-full',
          'data-[orientation=vertical]:h-full data-[orientation=vertical]:min-h-40 data-[orientation=vertical]:w-5',
          'data-[orientation=vertical]:flex-col',
        )}
      >
        <Base.Track
          data-slot="slider-track"
          className={cn(
            'relative grow rounded-full bg-foreground/40 data-[orientation=horizontal]:h-[3px] data-[orientation=horizontal]:w-full',
            'data-[orientation=vertical]:h-full data-[orientation=vertical]:w-[3px]',
          )}
        >
          <Base.Indicator data-slot="slider-range" className="rounded-full bg-primary" />
          {Array.from({ length: thumbs }, (_, index) => (
            <Base.Thumb
              key={index}
              index={index}
              aria-label={label}
              // Base UI would otherwise add English text to both thumbs of a range.
              getAriaValueText={(figure) => figure}
              data-slot="slider-thumb"
              className={cn(
                'size-4 rounded-full border-[1.5px] border-primary bg-surface transition-[border-color]',
                'has-focus-visible:outline-2 has-focus-visible:outline-offset-2 has-focus-visible:outline-ring',
              )}
            />
          ))}
        </Base.Track>
      </Base.Control>
    </Base.Root>
  )
}
