/*
 * Builds list rows from a container and separate parts for media, text column, title and
 * description. The container publishes its variant and size as data attributes, which its own
 * classes read. The description reads the size from there too, so it has to sit inside an `Item`
 * to shrink with it.
 */
import { useRender } from '@base-ui/react/use-render'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps, ReactElement } from 'react'

export interface ItemProps extends ComponentProps<'div'> {
  variant?: 'default' | 'outline'
  size?: 'default' | 'xs'
  /** Renders the item as another element, such as a button or link. */
  render?: ReactElement
}

/** A row with an image, a title and a description. */
export function Item({ variant = 'default', size = 'default', className, render, ...props }: ItemProps) {
  const marks = { 'data-slot': 'item', 'data-variant': variant, 'data-size': size }
  // With `render`, these props are merged into the given element, so a link gets the same classes
  // and data attributes as the default div.
  return useRender({
    defaultTagName: 'div',
    render,
    props: {
      ...marks,
      className: cn(
        'group/item flex w-full items-center gap-3 rounded-card border border-transparent px-4 py-3 text-left text-body',
        'data-[size=xs]:gap-2 data-[size=xs]:px-3 data-[size=xs]:py-2 data-[variant=outline]:border-surface-border',
        'data-[variant=outline]:bg-surface',
        className,
      ),
      ...props,
    },
  })
}

export const ItemMedia = ({ className, ...props }: ComponentProps<'div'>) => (
  <div
    data-slot="item-media"
    className={cn('flex flex-none items-center justify-center text-muted-foreground [&>svg]:size-5', className)}
    {...props}
  />
)

/**
 * `min-w-0` lets the column become narrower than its content. Without it, a long unbroken title
 * would push the row wider than its container.
 */
export const ItemContent = ({ className, ...props }: ComponentProps<'div'>) => (
  <div data-slot="item-content" className={cn('flex min-w-0 flex-1 flex-col gap-0.5', className)} {...props} />
)

export const ItemTitle = ({ className, ...props }: ComponentProps<'div'>) => (
  <div data-slot="item-title" className={cn('flex items-center gap-2 text-label', className)} {...props} />
)

export const ItemDescription = ({ className, ...props }: ComponentProps<'p'>) => (
  <p
    data-slot="item-description"
    className={cn(
      'line-clamp-2 text-label font-normal text-muted-foreground group-data-[size=xs]/item:text-caption',
      '[&_a]:underline [&_a]:underline-offset-3',
      className,
    )}
    {...props}
  />
)
