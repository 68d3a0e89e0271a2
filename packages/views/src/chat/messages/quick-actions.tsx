/*
 * Offers suggestions for the next message below a reply, with a button to request others, and a
 * placeholder for the time before they exist. Sending and regenerating share one busy state, so
 * while either runs, all buttons are blocked and a second request can't start. The two differ in
 * how they treat errors: a failed send is left to the caller to report, while a failed
 * regeneration shows a toast here.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ChatQuickAction } from '@quorvel/core/types/chat.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { ArrowUpRight, RefreshCw } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { toast } from 'sonner'

/**
 * Further suggestions are dropped without notice: of five, the first three are shown.
 */
const MOST_ACTIONS = 3

interface QuickActionsProps {
  actions: readonly ChatQuickAction[]
  disabled: boolean
  onSelect: (action: ChatQuickAction) => unknown
  /** Requests other suggestions. */
  onRegenerate?: (() => unknown) | undefined
  /** True while new suggestions are being generated. */
  pending?: boolean
}

/**
 * Used by both the suggestions and their placeholder, so that the divider and spacing stay the
 * same when one replaces the other.
 */
const rowClass = 'mt-3 flex flex-wrap items-center gap-1.5 border-t border-border pt-3'

function QuickActionsHeading() {
  const { t } = useT('chat')
  return (
    <span className="mr-1 text-caption text-muted-foreground">{t(($) => $.message_list.quick_actions_heading)}</span>
  )
}

/**
 * `whitespace-pre-line` keeps the line breaks of a prompt, which would otherwise collapse into
 * spaces.
 */
const Prompt = ({ children }: { children: ReactNode }) => (
  <span className="block max-w-80 whitespace-pre-line">{children}</span>
)

/** Suggestions for the user's next message, shown below a reply. */
export function QuickActions({ actions, disabled, onSelect, onRegenerate, pending = false }: QuickActionsProps) {
  const { t } = useT('chat')
  // Undefined when idle. The two values block the buttons equally, but only "regenerating" makes
  // the icon spin.
  const [busyWith, setBusyWith] = useState<'sending' | 'regenerating'>()
  const isBlocked = disabled || pending || busyWith !== undefined

  const select = async (action: ChatQuickAction) => {
    // The handler checks this itself, so it doesn't depend on the button ignoring clicks while it
    // is disabled.
    if (isBlocked) return
    setBusyWith('sending')
    try {
      await onSelect(action)
    } catch {
      // `onSelect` has already shown the error.
    } finally {
      // Runs after a failure too. Otherwise one failed send would leave the buttons blocked until
      // the component is mounted again.
      setBusyWith(undefined)
    }
  }
  const regenerate = async () => {
    if (isBlocked) return
    setBusyWith('regenerating')
    try {
      // `await` also accepts a callback that returns no promise, and an error that it throws
      // directly ends up in the same `catch`.
      await onRegenerate?.()
    } catch {
      toast.error(t(($) => $.message_list.quick_actions_regenerate_failed))
    } finally {
      setBusyWith(undefined)
    }
  }

  // While a request from this row runs, the disabled buttons stay focusable, so that keyboard
  // users don't lose their place after pressing one. If the parent disables the row, they don't.
  return (
    <div
      role="group"
      aria-label={t(($) => $.message_list.quick_actions_aria)}
      className={cn(
        rowClass,
        'motion-safe:animate-in motion-safe:duration-200 motion-safe:fade-in-0 motion-safe:slide-in-from-bottom-1',
      )}
    >
      <QuickActionsHeading />
      {actions.slice(0, MOST_ACTIONS).map((action, index) => (
        <TooltipHint key={index} label={<Prompt>{action.prompt}</Prompt>}>
          <Button
            size="xs"
            variant={action.primary ? 'brandSubtle' : 'outline'}
            disabled={isBlocked}
            focusableWhenDisabled={busyWith !== undefined}
            onClick={() => void select(action)}
            className="max-w-full min-w-0"
          >
            <span className="truncate">{action.label}</span>
            {action.primary && <ArrowUpRight size={14} />}
          </Button>
        </TooltipHint>
      ))}
      {onRegenerate && (
        <IconButton
          size="icon-xs"
          label={t(($) => $.message_list.quick_actions_regenerate)}
          disabled={isBlocked}
          focusableWhenDisabled={busyWith !== undefined}
          onClick={() => void regenerate()}
        >
          <RefreshCw size={14} className={cn((pending || busyWith === 'regenerating') && 'motion-safe:animate-spin')} />
        </IconButton>
      )}
    </div>
  )
}

/** A placeholder while suggestions are being generated. */
export const QuickActionsSkeleton = () => (
  <div aria-hidden className={rowClass}>
    <QuickActionsHeading />
    {['w-28', 'w-36', 'w-24'].map((width) => (
      <Skeleton key={width} className={cn('h-(--button-height-xs) rounded-button-sm', width)} />
    ))}
  </div>
)
