import { Toggle as Base } from '@base-ui/react/toggle'
import { Button, type ButtonProps } from './button.tsx'

export interface ToggleProps
  extends Omit<ButtonProps, 'value' | 'variant'>, Pick<Base.Props, 'pressed' | 'defaultPressed' | 'onPressedChange'> {
  variant?: 'ghost' | 'outline'
}

/** A button that stays pressed. */
export function Toggle({
  variant = 'ghost',
  size = 'sm',
  pressed,
  defaultPressed,
  onPressedChange,
  disabled,
  children,
  ...props
}: ToggleProps) {
  return (
    <Base
      {...{ pressed, defaultPressed, onPressedChange, disabled }}
      render={<Button {...{ variant, size, disabled }} data-slot="toggle" {...props} />}
    >
      {children}
    </Base>
  )
}
