/*
 * Lays out a page of the creation flow: a header with a close button, the title and the progress,
 * and below it whatever the caller passes as children. The header shows either numbered steps or a
 * plain step name, depending on whether the caller gives an index. On mobile, a page can ask to be
 * fitted to the area that an on-screen keyboard leaves free.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { PageHeader } from '@quorvel/ui/components/page-header.tsx'
import { useIsMobile } from '@quorvel/ui/hooks/use-is-mobile.ts'
import { Check, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { useVisualViewportKeyboard } from '../../../chat/window/use-visual-viewport-keyboard.ts'

/**
 * Counts from 1, unlike the positions in `STEPS`. A further step needs a change in both places.
 */
export type CreateStep = 1 | 2 | 3

interface AgentCreateShellProps {
  title: string
  /** The name of the step. It is only shown if `stepIndex` is undefined. */
  step: string
  stepIndex?: CreateStep | undefined
  onClose: () => void
  /**
   * Extra content for the header, hidden on narrow screens, so nothing essential should depend on
   * it.
   */
  chips?: ReactNode
  /** Limits the page to the area above an on-screen keyboard. */
  fitVisualViewport?: boolean
  children: ReactNode
}

/** The layout of all pages for creating an agent. */
export function AgentCreateShell({
  title,
  step,
  stepIndex,
  onClose,
  chips,
  fitVisualViewport = false,
  children,
}: AgentCreateShellProps) {
  const { t } = useT('agents')
  const isMobile = useIsMobile()
  const keyboard = useVisualViewportKeyboard()
  // Null keeps the page in the normal layout. The keyboard hook runs in any case, because hooks
  // can't be called conditionally. With an `occludedBottom` of 300 and a `viewportHeight` of 500,
  // the page is fixed 300 px above the bottom and 500 px high.
  const fitted = fitVisualViewport && isMobile ? keyboard : null
  return (
    <div
      className={cn('flex h-full min-h-0 flex-col bg-page-canvas', fitted && 'fixed inset-x-0 z-40')}
      style={fitted ? { bottom: fitted.occludedBottom, height: fitted.viewportHeight } : undefined}
    >
      <PageHeader
        leading={
          <IconButton label={t(($) => $.creation_studio.close)} tooltipSide="bottom" onClick={onClose}>
            <X />
          </IconButton>
        }
      >
        <div className="flex min-w-0 items-center gap-3">
          <h1 className="truncate text-title-sm">{title}</h1>
          <span aria-hidden className="h-4 w-px flex-none bg-border" />
          {stepIndex === undefined ? (
            <span className="truncate text-label font-normal text-muted-foreground">{step}</span>
          ) : (
            <CreateStepper active={stepIndex} />
          )}
        </div>
        {chips && <div className="flex min-w-0 items-center gap-1.5 max-sm:hidden">{chips}</div>}
      </PageHeader>
      {children}
    </div>
  )
}

/**
 * The order sets the numbers, and each entry is also the key of its translated label.
 */
const STEPS = ['runtime', 'configure', 'done'] as const

/**
 * With `active` 2, the first step gets a check mark, the second is highlighted and the third shows
 * a plain 3. Narrow screens show only the current step, without the line before it.
 */
export function CreateStepper({ active }: { active: CreateStep }) {
  const { t } = useT('agents')
  return (
    <ol aria-label={t(($) => $.creation_studio.steps.aria)} className="flex flex-none items-center gap-2">
      {STEPS.map((step, index) => {
        const number = index + 1
        const isCurrent = number === active
        return (
          <li
            key={step}
            aria-current={isCurrent ? 'step' : undefined}
            className={cn(
              'flex items-center gap-1.5 text-label font-normal text-muted-foreground',
              'not-first:before:h-px not-first:before:w-4 not-first:before:bg-border',
              isCurrent ? 'font-medium text-foreground max-md:before:hidden' : 'max-md:hidden',
            )}
          >
            <span
              className={cn(
                'grid size-5 flex-none place-items-center rounded-full bg-muted text-micro tabular-nums',
                isCurrent && 'bg-primary text-primary-foreground',
                number < active && 'bg-success-wash text-success',
              )}
            >
              {number < active ? <Check size={12} aria-hidden /> : number}
            </span>
            {t(($) => $.creation_studio.steps[step])}
          </li>
        )
      })}
    </ol>
  )
}
