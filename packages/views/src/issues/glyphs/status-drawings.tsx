import type { BuiltInIssueStatus } from '@quorvel/core/issues/status-category.ts'
import type { IssueStatusCategory } from '@quorvel/core/types/issue.ts'
import type { ReactNode } from 'react'

// All icons are drawn in a square of 14 units, in the text colour.
const CENTRE = 7
const RING_RADIUS = 5.75
const INNER_RADIUS = 3.4

/** Returns the path of a pie slice that starts at the top and goes clockwise. */
function slice(progress: number): string {
  const angle = 2 * Math.PI * progress
  const x = CENTRE + INNER_RADIUS * Math.sin(angle)
  const y = CENTRE - INNER_RADIUS * Math.cos(angle)
  const isLarge = progress > 0.5 ? 1 : 0
  return `M7 7V${CENTRE - INNER_RADIUS}A${INNER_RADIUS} ${INNER_RADIUS} 0 ${isLarge} 1 ${x.toFixed(2)} ${y.toFixed(2)}Z`
}

interface ProgressCircleProps {
  /** The filled part of the circle, from 0 to 1. */
  progress?: number
  /** Additional shapes inside the circle. */
  children?: ReactNode
}

function ProgressCircle({ progress = 0, children }: ProgressCircleProps) {
  return (
    <>
      <circle cx={CENTRE} cy={CENTRE} r={RING_RADIUS} />
      {progress >= 1 && <circle cx={CENTRE} cy={CENTRE} r={RING_RADIUS} fill="currentColor" />}
      {progress > 0 && progress < 1 && <path d={slice(progress)} fill="currentColor" stroke="none" />}
      {children}
    </>
  )
}

/** A circle with a diagonal line from the upper left to the lower right. */
const BlockedIcon = () => (
  <ProgressCircle>
    <path d="M4.6 4.6 9.4 9.4" />
  </ProgressCircle>
)

const dotted = (
  <circle
    cx={CENTRE}
    cy={CENTRE}
    r={RING_RADIUS}
    strokeDasharray="1.6 2.01"
    strokeDashoffset={0.8}
    strokeLinecap="butt"
  />
)
const circle = <ProgressCircle />
const half = <ProgressCircle progress={0.5} />
const threeQuarters = <ProgressCircle progress={0.75} />
const check = (
  <ProgressCircle progress={1}>
    <path d="M4.4 7.2 6.2 9 9.7 5.3" stroke="var(--background, #fff)" />
  </ProgressCircle>
)
const slash = <BlockedIcon />
const cross = (
  <ProgressCircle>
    <path d="M5 5 9 9M9 5 5 9" />
  </ProgressCircle>
)

const STATUS_RENDERERS: Record<BuiltInIssueStatus, ReactNode> = {
  backlog: dotted,
  todo: circle,
  in_progress: half,
  in_review: threeQuarters,
  done: check,
  blocked: slash,
  cancelled: cross,
}

/** The icons that a workspace can choose for its own statuses. */
const ICON_RENDERERS = { dotted, circle, half, three_quarters: threeQuarters, check, slash, cross }
export type StatusShape = keyof typeof ICON_RENDERERS
export const ISSUE_STATUS_ICONS = Object.keys(ICON_RENDERERS) as StatusShape[]

const CATEGORY_RENDERER: Record<IssueStatusCategory, BuiltInIssueStatus> = {
  unstarted: 'todo',
  started: 'in_progress',
  done: 'done',
  closed: 'cancelled',
}

const isShape = (icon: string | null | undefined): icon is StatusShape =>
  typeof icon === 'string' && Object.hasOwn(ICON_RENDERERS, icon)

export const drawBuiltInStatus = (status: BuiltInIssueStatus): ReactNode => STATUS_RENDERERS[status]

/** Returns the icon of a custom status. If the workspace hasn't chosen one, it depends on the status's category. */
export const drawCustomStatus = (icon: string | null | undefined, category: IssueStatusCategory): ReactNode =>
  isShape(icon) ? ICON_RENDERERS[icon] : STATUS_RENDERERS[CATEGORY_RENDERER[category]]
