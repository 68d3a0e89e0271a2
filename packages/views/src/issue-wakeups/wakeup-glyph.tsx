import type { IssueWakeup, WakeupCondition } from '@quorvel/core/types/wakeup.ts'
import { Bell, CircleDot, Clock, GitPullRequest, Link, ListChecks, type LucideProps } from 'lucide-react'

const conditionGlyphs = {
  children_done: ListChecks,
  pull_request: GitPullRequest,
  other_issue: Link,
  issue_field: CircleDot,
} satisfies Record<WakeupCondition['type'], unknown>

const glyphs = { ...conditionGlyphs, event: Bell, time: Clock }

function glyphOf({ condition, kind = 'event' }: Partial<Pick<IssueWakeup, 'condition' | 'kind'>>): keyof typeof glyphs {
  // A newer server may send other types.
  if (condition && Object.hasOwn(conditionGlyphs, condition.type)) return condition.type
  return kind === 'event' ? 'event' : 'time'
}

interface WakeupGlyphProps extends Pick<LucideProps, 'size' | 'className'> {
  wakeup: Partial<Pick<IssueWakeup, 'condition' | 'kind'>>
}

/** Icon for the trigger of a rule. */
export function WakeupGlyph({ wakeup, ...props }: WakeupGlyphProps) {
  const Glyph = glyphs[glyphOf(wakeup)]
  return <Glyph aria-hidden {...props} />
}
