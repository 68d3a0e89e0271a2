import { Tabs as Base } from '@base-ui/react/tabs'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { PlainClass } from '../lib/plain-class.ts'
import { SegmentIndicator } from './segment-indicator.tsx'

export function Tabs({ className, ...props }: PlainClass<Base.Root.Props>) {
  return <Base.Root data-slot="tabs" className={cn('flex flex-col gap-3', className)} {...props} />
}

export function TabsList({ className, children, ...props }: PlainClass<Base.List.Props>) {
  return (
    <Base.List
      data-slot="tabs-list"
      className={cn(
        'relative isolate inline-flex w-fit max-w-full gap-0.5 rounded-button bg-muted p-0.5 [anchor-scope:--chosen]',
        className,
      )}
      {...props}
    >
      <SegmentIndicator />
      {children}
    </Base.List>
  )
}

export function TabsTrigger({ className, ...props }: PlainClass<Base.Tab.Props>) {
  return (
    <Base.Tab
      data-slot="tabs-trigger"
      className={cn(
        'flex h-[calc(var(--button-height)-4px)] items-center gap-1.5 rounded-[calc(var(--button-radius)-2px)] px-3',
        'text-label whitespace-nowrap text-muted-foreground select-none hover:text-foreground data-disabled:opacity-50',
        'data-active:text-foreground data-active:[anchor-name:--chosen]',
        className,
      )}
      {...props}
    />
  )
}

export function TabsContent({ className, ...props }: PlainClass<Base.Panel.Props>) {
  return <Base.Panel data-slot="tabs-content" className={cn('outline-offset-4', className)} {...props} />
}
