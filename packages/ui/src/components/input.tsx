import { Input as Base } from '@base-ui/react/input'
import { cn } from '@quorvel/core/lib/cn.ts'
import { fieldEdge, fieldFocus } from '../lib/field-styles.ts'
import type { PlainClass } from '../lib/plain-class.ts'

export type InputProps = PlainClass<Base.Props>

/** Without a latest date, the browser takes six digits for a year, and with them the first digits of the time. */
const latest: Record<string, string> = { date: '9999-12-31', 'datetime-local': '9999-12-31T23:59' }

export function Input({ className, ...props }: InputProps) {
  return (
    <Base
      data-slot="input"
      max={latest[props.type ?? 'text']}
      className={cn(
        fieldEdge,
        fieldFocus,
        'h-(--button-height) w-full min-w-0 px-[9px] text-body',
        'file:mr-2 file:text-label file:font-medium',
        className,
      )}
      {...props}
    />
  )
}
