import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { ActivityRow } from './activity-row.tsx'

const LAST_ACTIVITY_BLOCK_VISIBLE_LIMIT = 8
/** So few take no more room than a line that counts them. */
const ALWAYS_SHOWN = 2

interface ActivityBlockProps {
  entries: readonly TimelineEntry[]
  /** The newest of the issue are open, and only the latest of them. */
  isLast: boolean
}

/** What happened between two comments. */
export function ActivityBlock({ entries, isLast }: ActivityBlockProps) {
  const { t } = useT('issues')
  const [chosen, setChosen] = useState<boolean>()
  const [showsOlder, setShowsOlder] = useState(false)
  const hasHandoff = entries.some(({ details }) => details?.['handoff_to_id'])
  const isShort = entries.length <= ALWAYS_SHOWN
  const isExpanded = isShort || (chosen ?? (isLast || hasHandoff))
  const hidden =
    isExpanded && isLast && !showsOlder ? Math.max(0, entries.length - LAST_ACTIVITY_BLOCK_VISIBLE_LIMIT) : 0
  return (
    <div className="flex flex-col">
      {hidden > 0 ? (
        <BlockButton
          label={t(($) => $.activity.show_more_activities, { count: hidden })}
          onClick={() => setShowsOlder(true)}
        />
      ) : (
        !isShort && (
          <BlockButton
            label={t(($) => $.activity.activity_count, { count: entries.length })}
            isExpanded={isExpanded}
            onClick={() => setChosen(!isExpanded)}
          />
        )
      )}
      {isExpanded && entries.slice(hidden).map((entry) => <ActivityRow key={entry.id} entry={entry} />)}
    </div>
  )
}

interface BlockButtonProps {
  label: string
  isExpanded?: boolean
  onClick: () => void
}

const BlockButton = ({ label, isExpanded = false, onClick }: BlockButtonProps) => (
  <button
    type="button"
    aria-expanded={isExpanded}
    onClick={onClick}
    className="flex h-7 w-fit items-center gap-3 rounded-sm px-4 text-left text-caption text-muted-foreground hover:text-foreground"
  >
    <span className="grid w-6 place-items-center">
      <ChevronRight
        size={14}
        className={cn(
          'text-faint-foreground transition-transform motion-reduce:transition-none',
          isExpanded && 'rotate-90',
        )}
      />
    </span>
    {label}
  </button>
)
