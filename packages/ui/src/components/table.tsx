import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps } from 'react'

/** A table that scrolls horizontally if it is wider than its container. */
export function Table({ className, ...props }: ComponentProps<'table'>) {
  return (
    <div data-slot="table-container" className="w-full overflow-x-auto">
      <table
        data-slot="table"
        className={cn('w-full border-collapse text-label font-normal tabular-nums', className)}
        {...props}
      />
    </div>
  )
}

export const TableHeader = (props: ComponentProps<'thead'>) => <thead data-slot="table-header" {...props} />
export const TableBody = (props: ComponentProps<'tbody'>) => <tbody data-slot="table-body" {...props} />

export function TableRow({ className, ...props }: ComponentProps<'tr'>) {
  return (
    <tr
      data-slot="table-row"
      className={cn('border-b border-border last:in-[tbody]:border-b-0 hover:in-[tbody]:bg-surface-hover', className)}
      {...props}
    />
  )
}

export function TableHead({ className, ...props }: ComponentProps<'th'>) {
  return (
    <th
      data-slot="table-head"
      className={cn(
        'h-9 px-2 text-left align-middle text-caption font-medium whitespace-nowrap text-faint-foreground',
        className,
      )}
      {...props}
    />
  )
}

export function TableCell({ className, ...props }: ComponentProps<'td'>) {
  return <td data-slot="table-cell" className={cn('h-9 px-2 align-middle', className)} {...props} />
}
