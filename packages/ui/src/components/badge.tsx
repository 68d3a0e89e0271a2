import { useRender } from '@base-ui/react/use-render'
import { cn } from '@quorvel/core/lib/cn.ts'
import { cva, type VariantProps } from 'class-variance-authority'
import type { ComponentProps, ReactElement } from 'react'

export const badgeVariants = cva(
  'inline-flex h-5 w-fit flex-none items-center justify-center gap-1 rounded-full border border-transparent px-[7px] text-caption whitespace-nowrap',
  {
    variants: {
      variant: {
        default: 'bg-primary text-primary-foreground',
        secondary: 'bg-muted text-muted-foreground',
        outline: 'border-border text-muted-foreground',
        ghost: 'text-muted-foreground',
        brand: 'bg-brand-wash text-brand',
        success: 'bg-success-wash text-success',
        warning: 'bg-warning-wash text-warning',
        destructive: 'bg-destructive-wash text-destructive',
      },
    },
    defaultVariants: { variant: 'default' },
  },
)

export interface BadgeProps extends ComponentProps<'span'>, VariantProps<typeof badgeVariants> {
  /** Renders the badge as another element, such as a link. */
  render?: ReactElement
}

export function Badge({ variant = 'default', className, render, ...props }: BadgeProps) {
  const marks = { 'data-slot': 'badge', 'data-variant': variant }
  return useRender({
    defaultTagName: 'span',
    render,
    props: { ...marks, className: cn(badgeVariants({ variant }), className), ...props },
  })
}
