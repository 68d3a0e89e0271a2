import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import type { ReactNode } from 'react'

interface QuoteProps {
  text: string
  /** True if the passage is no longer in the text. */
  missing?: boolean
  /** True if the passage is highlighted in the text. */
  painted?: boolean
  /** A control next to the quote, such as a button that resolves the discussion. */
  children?: ReactNode
}

/** The quoted passage of a discussion. The bar has the colour of the highlight in the text. */
export function Quote({ text, missing = false, painted = true, children }: QuoteProps) {
  const { t } = useT('docs')
  return (
    <div className="flex min-h-6 items-center gap-2">
      <span
        aria-hidden
        className={cn(
          'w-0.5 flex-none self-stretch rounded-full',
          painted && !missing
            ? 'bg-[color-mix(in_oklab,var(--warning)_70%,transparent)]'
            : 'bg-[color-mix(in_oklab,var(--muted-foreground)_40%,transparent)]',
        )}
      />
      <span
        className={cn(
          'min-w-0 text-caption wrap-anywhere text-muted-foreground',
          missing ? 'truncate line-through' : 'line-clamp-2',
        )}
      >
        {text}
      </span>
      {missing && (
        <TooltipHint label={t(($) => $.comments.quote_missing)}>
          <Badge variant="secondary">{t(($) => $.comments.quote_changed)}</Badge>
        </TooltipHint>
      )}
      {children && <span className="ml-auto flex flex-none">{children}</span>}
    </div>
  )
}
