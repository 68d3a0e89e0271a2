import { Separator as Base } from '@base-ui/react/separator'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { PlainClass } from '../lib/plain-class.ts'

export function Separator({ className, ...props }: PlainClass<Base.Props>) {
  return (
    <Base
      data-slot="separator"
      className={cn(
        'flex-none bg-border aria-[orientation=horizontal]:h-px aria-[orientation=horizontal]:w-full',
        'aria-[orientation=vertical]:w-px aria-[orientation=vertical]:self-stretch',
        className,
      )}
      {...props}
    />
  )
}
