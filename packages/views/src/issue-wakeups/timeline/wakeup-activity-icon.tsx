import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { Hourglass, ListChecks, RefreshCw, TriangleAlert } from 'lucide-react'
import { WakeupGlyph } from '../wakeup-glyph.tsx'
import { isSystemRule, wakeupDetailsOf } from './wakeup-activity.ts'

const muted = { size: 16, 'aria-hidden': true, className: 'text-muted-foreground' }

/** Icon of a wakeup's timeline entry. */
export function WakeupActivityIcon({ entry }: { entry: TimelineEntry }) {
  const details = wakeupDetailsOf(entry)
  if (isSystemRule(details)) return <ListChecks {...muted} />
  if (entry.action === 'wakeup_timed_out') return <Hourglass {...muted} />
  if (entry.action === 'wakeup_paused') return <TriangleAlert size={16} aria-hidden className="text-warning" />
  if (entry.action === 'wakeup_checkin') return <RefreshCw {...muted} />
  return <WakeupGlyph wakeup={details.wakeup ?? {}} size={16} className="text-muted-foreground" />
}
