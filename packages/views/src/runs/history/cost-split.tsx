/*
 * Draws two bands that divide an issue's cost, one by agent and one by model. The timeline
 * supplies the total and the sorted shares, and `ShareBand` turns them into coloured entries that
 * feed both a bar and a list below it. Shares beyond the palette are merged into one entry, and
 * entries without cost are dropped.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { formatUsd, usePercent } from '../../usage/format-usage.ts'
import { OTHERS_KEY, OTHERS_SWATCH, SERIES_SWATCHES, shareStyle, sumOf, swatchFor } from './chart-colours.ts'
import { shortModelName, type CostShare, type IssueRunTimeline } from './issue-run-timeline.ts'

/** Cost of an issue by agent and by model. */
export function CostSplit({ timeline }: { timeline: IssueRunTimeline }) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const { totalCost, costByAgent, costByModel } = timeline
  return (
    <div className="grid gap-x-8 gap-y-4 sm:grid-cols-2">
      <ShareBand
        title={t(($) => $.runs_timeline.by_agent)}
        shares={costByAgent}
        total={totalCost}
        label={(id) => getActorName('agent', id)}
      />
      <ShareBand
        title={t(($) => $.runs_timeline.by_model)}
        shares={costByModel}
        total={totalCost}
        label={shortModelName}
        hint={(model) => model}
      />
    </div>
  )
}

interface ShareBandProps {
  title: string
  /** The shares of the total cost, largest first. */
  shares: readonly CostShare[]
  /**
   * Base of the printed percentages. The widths in the bar use the sum of the shown entries
   * instead.
   */
  total: number
  label: (key: string) => string
  /**
   * Gives the tooltip of an entry. The model band uses it to show the full model name behind the
   * shortened one.
   */
  hint?: (key: string) => string
}

interface ShareEntry extends CostShare {
  name: string
  hint?: string | undefined
  swatch: string
}

/**
 * Relies on `shares` being sorted, because the position in the list decides both the colour and
 * who gets an entry of their own.
 */
function ShareBand({ title, shares, total, label, hint }: ShareBandProps) {
  const { t } = useT('issues')
  const percent = usePercent()
  // With eight shares and six swatches, the first six get their own entries and the last two are
  // added up below.
  const rest = shares.slice(SERIES_SWATCHES.length)
  const entries: ShareEntry[] = shares
    .slice(0, SERIES_SWATCHES.length)
    .map(({ key, cost }, index) => ({ key, cost, name: label(key), hint: hint?.(key), swatch: swatchFor(index) }))
  // The merged entry goes last even if its sum exceeds some of the single shares.
  if (rest.length > 0)
    entries.push({
      key: OTHERS_KEY,
      cost: sumOf(rest.map(({ cost }) => cost)),
      name: t(($) => $.runs_timeline.others),
      swatch: OTHERS_SWATCH,
    })
  // Colours are already assigned at this point, so dropping an entry does not recolour the others.
  const shown = entries.filter(({ cost }) => cost > 0)
  // Without any cost the whole section disappears, including its heading. It also ensures that the
  // sum below is above 0 when the widths are divided by it.
  if (shown.length === 0) return null
  // Makes the segments fill the bar even if the shares don't add up to `total`. Shares of 6 and 3
  // with a total of 10 get widths of about 66.7% and 33.3%, while the list is given 0.6 and 0.3.
  const shownCost = sumOf(shown.map(({ cost }) => cost))
  return (
    <section aria-label={title} className="flex min-w-0 flex-col gap-2">
      <h3 className="text-caption font-medium text-faint-foreground">{title}</h3>
      <div aria-hidden className="flex h-2 gap-px overflow-hidden rounded-xs">
        {shown.map(({ key, cost, swatch }) => (
          <span key={key} style={shareStyle(cost, shownCost)} className={cn('min-w-px', swatch)} />
        ))}
      </div>
      <ul className="flex flex-wrap gap-x-4 gap-y-1 text-caption">
        {shown.map((entry) => (
          <li key={entry.key} className="flex min-w-0 items-center gap-1.5">
            <Swatch className={entry.swatch} />
            <span title={entry.hint} className="truncate">
              {entry.name}
            </span>
            <span className="text-muted-foreground tabular-nums">
              {formatUsd(entry.cost)} · {percent(total > 0 ? entry.cost / total : 0)}
            </span>
          </li>
        ))}
      </ul>
    </section>
  )
}

/**
 * Hidden from screen readers because the name beside it carries the meaning. The caller passes the
 * colour as `className`.
 */
export const Swatch = ({ className }: { className: string }) => (
  <span aria-hidden className={cn('size-2 flex-none rounded-[2px]', className)} />
)
