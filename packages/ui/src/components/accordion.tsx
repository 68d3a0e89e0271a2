import { Accordion as Base } from '@base-ui/react/accordion'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { PlainClass } from '../lib/plain-class.ts'

export const AccordionRoot = Base.Root
export const AccordionItem = Base.Item
export const AccordionHeader = Base.Header
export const AccordionTrigger = Base.Trigger

export function AccordionPanel({ className, ...props }: PlainClass<Base.Panel.Props>) {
  return (
    <Base.Panel
      data-slot="accordion-panel"
      className={cn(
        'h-(--accordion-panel-height) overflow-clip transition-[height,opacity] ease-out motion-reduce:transition-none',
        'data-starting-style:h-0 data-starting-style:opacity-0 data-ending-style:h-0 data-ending-style:opacity-0',
        className,
      )}
      {...props}
    />
  )
}
