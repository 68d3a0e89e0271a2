import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentStarter } from '@quorvel/core/types/agent.ts'
import { useMemo } from 'react'

/** Returns the default conversation starters. They are shown for agents that have none of their own. */
export function useFallbackConversationStarters(): readonly AgentStarter[] {
  const { t } = useT('chat')
  return useMemo(
    () =>
      (['capabilities', 'first_task', 'recommend'] as const).map((key) => ({
        label: t(($) => $.conversation_starters[key].label),
        prompt: t(($) => $.conversation_starters[key].prompt),
      })),
    [t],
  )
}

interface ConversationStarterListProps {
  starters: readonly AgentStarter[]
  /** Called with the prompt of the clicked starter. Omit it to show the list as a preview that can't be clicked. */
  onPick?: (prompt: string) => void
  className?: string
}

const rowClass =
  'block w-full truncate rounded-card border border-surface-border bg-surface px-3 py-2 text-left text-label font-normal'

export function ConversationStarterList({ starters, onPick, className }: ConversationStarterListProps) {
  const { t } = useT('chat')
  const listClass = cn('flex w-full flex-col gap-1.5', className)
  if (!onPick)
    return (
      <div aria-hidden className={listClass}>
        {starters.map(({ label }, index) => (
          <span key={index} className={rowClass}>
            {label}
          </span>
        ))}
      </div>
    )
  return (
    <div role="group" aria-label={t(($) => $.conversation_starters.aria_label)} className={listClass}>
      {starters.map(({ label, prompt }, index) => (
        <button
          key={index}
          type="button"
          onClick={() => onPick(prompt)}
          className={cn(rowClass, 'hover:bg-surface-hover')}
        >
          {label}
        </button>
      ))}
    </div>
  )
}
