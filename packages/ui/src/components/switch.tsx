import { Switch as Base } from '@base-ui/react/switch'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { PlainClass } from '../lib/plain-class.ts'

export interface SwitchProps extends PlainClass<Base.Root.Props> {
  size?: 'default' | 'sm'
}

export function Switch({ size = 'default', className, onKeyDown, ...props }: SwitchProps) {
  return (
    <Base.Root
      data-slot="switch"
      data-size={size}
      className={cn(
        'group/switch peer flex h-5 w-8 flex-none items-center rounded-full border border-(--switch-border-color,transparent) p-px',
        'bg-(--switch-unchecked-background,var(--input)) data-checked:bg-(--switch-checked-background,var(--primary))',
        'transition-[background-color,filter] not-data-disabled:hover:brightness-92 data-disabled:opacity-45',
        'data-[size=sm]:h-4 data-[size=sm]:w-[26px]',
        className,
      )}
      onKeyDown={(event) => {
        onKeyDown?.(event)
        // Prevents the switch from reacting to shortcuts such as Ctrl+Enter, which belong to the form around it.
        if (event.ctrlKey || event.metaKey || event.altKey) event.preventBaseUIHandler()
      }}
      {...props}
    >
      <Base.Thumb
        data-slot="switch-thumb"
        className={cn(
          'size-4 rounded-full bg-(--switch-unchecked-thumb,var(--surface)) transition-transform motion-reduce:transition-none',
          'data-checked:translate-x-3 data-checked:bg-(--switch-checked-thumb,var(--primary-foreground))',
          'group-data-[size=sm]/switch:size-3 group-data-[size=sm]/switch:data-checked:translate-x-2.5',
        )}
      />
    </Base.Root>
  )
}
