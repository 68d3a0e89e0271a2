import type { ProjectProgressDetail } from '@quorvel/core/api/endpoints/projects.ts'

export const CHART_W = 240
export const CHART_H = 72
/** The space above the highest line. */
export const CHART_TOP = 6

const DAY_MS = 86_400_000

/** Returns the number of days since 1970, so that days can be compared and subtracted. */
export const dayValue = (date: string): number => Math.round(Date.parse(`${date.slice(0, 10)}T00:00:00Z`) / DAY_MS)
export const daysBetween = (from: string, to: string): number => dayValue(to) - dayValue(from)

type Point = ProjectProgressDetail['history'][number]

interface TrendInput {
  /** The progress for each day. Must have at least two entries, and the last one must be today. */
  history: readonly Point[]
  forecast: ProjectProgressDetail['forecast']
  dueDate: string | null | undefined
}

/** Returns the coordinates of the chart's lines, areas and marks, in the units of its view box. */
export function trendGeometry({ history, forecast, dueDate }: TrendInput) {
  const [first, today] = [history[0]!, history.at(-1)!]
  const due = dueDate && daysBetween(first.date, dueDate) >= 0 ? dueDate : null
  const done = forecast?.completion_date ?? null
  const ends = [today.date, due, done].flatMap((date) => (date ? daysBetween(first.date, date) : []))
  const span = Math.max(1, ...ends)
  const max = Math.max(1, ...history.map(({ scope }) => scope))
  const xOf = (date: string) => (daysBetween(first.date, date) / span) * CHART_W
  const yOf = (count: number) => CHART_H - (count / max) * (CHART_H - CHART_TOP)
  const pointsOf = (countOf: (point: Point) => number) =>
    history.map((point) => `${xOf(point.date).toFixed(1)},${yOf(countOf(point)).toFixed(1)}`)

  const scope = pointsOf((point) => point.scope)
  const begun = pointsOf((point) => point.completed + point.started)
  const completed = pointsOf((point) => point.completed)
  const floor = pointsOf(() => 0)
  const todayX = xOf(today.date)
  const dueX = due === null ? null : xOf(due)
  const isClear = (x: number) => x > CHART_W * 0.2
  return {
    lines: { scope: scope.join(' '), begun: begun.join(' '), completed: completed.join(' ') },
    areas: {
      started: [...begun, ...completed.toReversed()].join(' '),
      completed: [...completed, ...floor.toReversed()].join(' '),
    },
    todayX,
    /** Whether the label "Today" fits next to the other labels. */
    namesToday: isClear(todayX) && (dueX === null || isClear(Math.abs(todayX - dueX))),
    due: due === null || dueX === null ? null : { date: due, x: dueX },
    forecast:
      done === null ? null : { x: xOf(done), from: { x: todayX, y: yOf(today.completed) }, to: yOf(today.scope) },
  }
}
