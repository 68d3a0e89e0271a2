import { Radio } from '@base-ui/react/radio'
import { RadioGroup as Base } from '@base-ui/react/radio-group'
import { cn } from '@quorvel/core/lib/cn.ts'
import { tick } from '../lib/tick-styles.ts'
import type { PlainClass } from '../lib/plain-class.ts'

export function RadioGroup<Value>({ className, ...props }: PlainClass<Base.Props<Value>>) {
  return <Base data-slot="radio-group" className={cn('grid gap-2', className)} {...props} />
}

export function RadioGroupItem<Value>({ className, ...props }: PlainClass<Radio.Root.Props<Value>>) {
  return (
    <Radio.Root data-slot="radio-group-item" className={cn(tick, 'peer rounded-full', className)} {...props}>
      <Radio.Indicator className="size-1.5 rounded-full bg-current" />
    </Radio.Root>
  )
}
