import { Toggle as Base } from '@base-ui/react/toggle'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { PlainClass } from '../lib/plain-class.ts'
import { buttonVariants } from './button.tsx'

interface ToggleLook {
  variant?: 'default' | 'outline'
  size?: 'default' | 'sm' | 'lg'
}

const sizes = {
  default: 'min-w-(--button-height) px-2',
  sm: 'min-w-(--button-height-sm) gap-1 px-1.5',
  lg: 'min-w-(--button-height-lg) px-2.5',
}

/** Returns the class names of a toggle. Ordinary buttons beside toggles can use them too. */
export const toggleVariants = ({ variant = 'default', size = 'default' }: ToggleLook = {}): string =>
  cn(
    buttonVariants({ variant: variant === 'default' ? 'ghost' : variant, size }),
    sizes[size],
    'aria-pressed:data-pressed:text-foreground aria-pressed:data-pressed:[--fill:var(--muted)]',
  )

export interface ToggleProps extends PlainClass<Base.Props>, ToggleLook {}

/** A button with a pressed state. */
export const Toggle = ({ variant, size, className, ...props }: ToggleProps) => (
  <Base
    className={cn(toggleVariants({ ...(variant && { variant }), ...(size && { size }) }), className)}
    {...props}
    data-slot="toggle"
  />
)
