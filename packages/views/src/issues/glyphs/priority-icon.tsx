import { cn } from '@quorvel/core/lib/cn.ts'
import type { IssuePriority } from '@quorvel/core/types/issue.ts'
import { PRIORITY_CONFIG } from './priority-config.ts'

const BAR_HEIGHTS = [6, 9, 12]
const BASELINE = 14

const isPriority = (value: string | null | undefined): value is IssuePriority =>
  typeof value === 'string' && Object.hasOwn(PRIORITY_CONFIG, value)

const dash = <path d="M3 8H13" stroke="currentColor" strokeWidth={1.5} strokeLinecap="round" />

const exclamation = (
  <>
    <rect x={2} y={2} width={12} height={12} rx={3} fill="currentColor" />
    <path d="M8 5V8.6" stroke="var(--background, #fff)" strokeWidth={1.7} strokeLinecap="round" />
    <circle cx={8} cy={11} r={0.95} fill="var(--background, #fff)" />
  </>
)

/** The SVG paths of the three bars. They are joined into one path, because that renders faster than separate shapes. */
const BARS = BAR_HEIGHTS.map(
  (height, at) =>
    `M${3 + at * 4.25} ${BASELINE}a1 1 0 0 1-1-1v${2 - height}a1 1 0 0 1 1-1h1.5a1 1 0 0 1 1 1v${height - 2}a1 1 0 0 1-1 1z`,
)

const bars = (filled: number) => (
  <>
    <path d={BARS.slice(0, filled).join('')} fill="currentColor" />
    {filled < BARS.length && <path d={BARS.slice(filled).join('')} fill="currentColor" fillOpacity={0.35} />}
  </>
)

export interface PriorityIconProps {
  /** Unknown priorities are shown like "none". */
  priority: string | null | undefined
  /** Uses the text colour instead of the priority's own colour. */
  inheritColor?: boolean
  className?: string
}

export function PriorityIcon({ priority, inheritColor = false, className }: PriorityIconProps) {
  const known = isPriority(priority) ? priority : 'none'
  const look = PRIORITY_CONFIG[known]
  return (
    <svg
      data-qv="priority-icon"
      aria-hidden
      viewBox="0 0 16 16"
      fill="none"
      className={cn('size-3.5 flex-none', !inheritColor && look.color, className)}
    >
      {known === 'none' ? dash : known === 'urgent' ? exclamation : bars(look.bars)}
    </svg>
  )
}
