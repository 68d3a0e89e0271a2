/*
 * Draws a status as a small SVG whose shape and colour come from one table. The component picks
 * the entry by the status itself or, failing that, by its category. The shapes draw with
 * `currentColor`, so the colour class or the `color` prop on the `svg` reaches them all without a
 * change to the drawings.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import type { IssueStatusCategory } from '@quorvel/core/types/issue.ts'

const ring = <circle cx="7" cy="7" r="5.75" />
/**
 * The arcs have a radius of 3.4 around the centre at 7,7. From the top, one that ends at 7,10.4
 * fills the right half, and one that ends at 3.6,7 the long way round fills three quarters.
 */
const wedge = (path: string) => (
  <>
    {ring}
    <path d={path} fill="currentColor" stroke="none" />
  </>
)

/** Colour and shape of the statuses that every workspace has. */
const looks = {
  backlog: { colour: 'text-status-backlog', drawing: <circle cx="7" cy="7" r="5.75" strokeDasharray="1.6 2.01" /> },
  todo: { colour: 'text-status-todo', drawing: ring },
  in_progress: { colour: 'text-status-in-progress', drawing: wedge('M7 7V3.6A3.4 3.4 0 0 1 7 10.4Z') },
  in_review: { colour: 'text-status-in-review', drawing: wedge('M7 7V3.6A3.4 3.4 0 1 1 3.6 7Z') },
  blocked: {
    colour: 'text-status-blocked',
    drawing: (
      <>
        {ring}
        <path d="M4.6 4.6 9.4 9.4" />
      </>
    ),
  },
  done: {
    colour: 'text-status-done',
    drawing: (
      <>
        <circle cx="7" cy="7" r="6.5" fill="currentColor" stroke="none" />
        <path d="M4.4 7.2 6.2 9 9.7 5.3" stroke="var(--background)" />
      </>
    ),
  },
  cancelled: {
    colour: 'text-status-cancelled',
    drawing: (
      <>
        {ring}
        <path d="M5 5 9 9M9 5 5 9" />
      </>
    ),
  },
}

type BuiltIn = keyof typeof looks
/**
 * `backlog`, `in_review` and `blocked` are reached only by their own names, never through a
 * category.
 */
const byCategory: Record<IssueStatusCategory, BuiltIn> = {
  unstarted: 'todo',
  started: 'in_progress',
  done: 'done',
  closed: 'cancelled',
}

interface StatusGlyphProps {
  status: string
  /** A status that the workspace made itself looks as its category does. */
  category?: IssueStatusCategory
  /**
   * Set as an inline style, it takes precedence over the class from `looks`. Null leaves that
   * class in force.
   */
  color?: string | null
  className?: string
}

// placeholder: the sign of any status, with the icon that a workspace may give it
export function StatusGlyph({ status, category, color, className }: StatusGlyphProps) {
  const { colour, drawing } =
    looks[Object.hasOwn(looks, status) ? (status as BuiltIn) : byCategory[category ?? 'unstarted']]
  return (
    <svg
      data-qv="status-icon"
      aria-hidden
      viewBox="0 0 14 14"
      fill="none"
      stroke="currentColor"
      strokeWidth={1.5}
      strokeLinecap="round"
      strokeLinejoin="round"
      className={cn('size-3.5 flex-none', colour, className)}
      style={color ? { color } : undefined}
    >
      {drawing}
    </svg>
  )
}
