/*
 * Shows a chat's wakeups in a popover: the active ones sorted by when they end, then the ended
 * ones under a heading of their own. The exported component hands its placement props to the
 * popover and the rest to an inner panel. That panel reads the time once per render and passes it
 * to each row, so that their relative times agree.
 */
import { useNow } from '@quorvel/core/agents/use-now.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ChatWakeup } from '@quorvel/core/types/chat.ts'
import { PopoverContent, type PopoverContentProps } from '@quorvel/ui/components/popover.tsx'
import { useState } from 'react'
import { WakeupRow } from './wakeup-row.tsx'
import { activeFirst } from './wakeup-text.ts'

interface WakeupPanelProps {
  wakeups: readonly ChatWakeup[]
  sessionId: string
}

/** The list of a chat's wakeups. */
function WakeupPanel({ wakeups, sessionId }: WakeupPanelProps) {
  const { t } = useT('chat')
  const now = useNow()
  // One id for the whole list instead of a flag per row, so opening the editor of one wakeup
  // closes another's.
  const [editedId, setEditedId] = useState<string>()
  const active = activeFirst(wakeups)
  // Any status but 'active' counts as ended, so each wakeup lands in exactly one list. These keep
  // their incoming order, and their rows get no editing props.
  const ended = wakeups.filter(({ status }) => status !== 'active')
  return (
    <>
      <h2 className="px-2 pt-1 text-title-sm">{t(($) => $.wakeup.panel_title)}</h2>
      <div className="min-h-0 overflow-y-auto">
        {wakeups.length === 0 && (
          <p className="px-2 py-3 text-label font-normal text-muted-foreground">{t(($) => $.wakeup.panel_empty)}</p>
        )}
        <ul>
          {active.map((wakeup) => (
            <WakeupRow
              key={wakeup.id}
              wakeup={wakeup}
              sessionId={sessionId}
              now={now}
              editing={wakeup.id === editedId}
              onEditingChange={(open) => setEditedId(open ? wakeup.id : undefined)}
            />
          ))}
        </ul>
        {ended.length > 0 && (
          <>
            {active.length > 0 && <hr className="mx-2 my-1 border-border" />}
            <h3 className="px-2 py-1 text-caption font-medium text-muted-foreground">
              {t(($) => $.wakeup.panel_ended)}
            </h3>
            <ul>
              {ended.map((wakeup) => (
                <WakeupRow key={wakeup.id} wakeup={wakeup} sessionId={sessionId} now={now} />
              ))}
            </ul>
          </>
        )}
      </div>
    </>
  )
}

/** A popover with the list of a chat's wakeups. */
export function WakeupPopover({
  wakeups,
  sessionId,
  ...place
}: WakeupPanelProps & Pick<PopoverContentProps, 'side' | 'sideOffset' | 'align'>) {
  return (
    <PopoverContent {...place} className="max-h-[min(28rem,var(--available-height))] w-96 gap-1 p-2">
      <WakeupPanel wakeups={wakeups} sessionId={sessionId} />
    </PopoverContent>
  )
}
