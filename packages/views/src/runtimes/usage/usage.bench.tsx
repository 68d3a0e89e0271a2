/*
 * Renders the usage section with generated rows and times how long switching the period takes. The
 * rows come from stubbed server calls, and the page is operated by clicking its own buttons. The
 * daily table has to be opened before the first measurement, as it isn't mounted otherwise.
 */
import { todayIso } from '@quorvel/core/usage/usage-dates.ts'
import type { UsageRow } from '@quorvel/core/usage/usage-cost.ts'
import { createRoot } from 'react-dom/client'
import { InWindow, serveDirectory } from '../../actors/actors.test-support.tsx'
import { drawn, rest } from '../../testing/frames.ts'
import { signInAs } from '../../testing/sign-in-as.ts'
import { UsageSection } from './usage-section.tsx'

const DAY_MS = 86_400_000

/**
 * Gives each day one row per model, newest day first. With 40 models, index 82 is two days ago and
 * `house-model-2`. The defaults make 180 × 40 = 7200 rows.
 */
function usageOf(days: number, models: number): UsageRow[] {
  // A date without a time parses as midnight UTC, so whole-day steps and `toISOString` stay on
  // exact dates.
  const today = Date.parse(todayIso('UTC'))
  return Array.from({ length: days * models }, (_, index) => ({
    date: new Date(today - Math.floor(index / models) * DAY_MS).toISOString().slice(0, 10),
    provider: 'claude',
    model: index % 2 ? `claude-sonnet-4-${index % models}` : `house-model-${index % models}`,
    input_tokens: 1000 + index,
    output_tokens: 500,
    cache_read_tokens: 20_000,
    cache_write_tokens: 800,
  }))
}

/** Measures how long each change of the period takes to render while the daily table is open, in ms. Runs in the browser. */
export async function measurePeriods({ days = 180, models = 40 } = {}): Promise<number[]> {
  signInAs('mira')
  const usage = usageOf(days, models)
  Object.assign(serveDirectory({}), {
    getRuntimeUsage: () => Promise.resolve(usage),
    getRuntimeUsageByAgent: () => Promise.resolve([]),
  })
  const place = document.body.appendChild(document.createElement('div'))
  const root = createRoot(place)
  root.render(
    <InWindow>
      <UsageSection runtime={{ id: 'claude' }} />
    </InWindow>,
  )
  // Finds a control by its visible text and throws if none matches, so a changed label stops the
  // run.
  const press = (name: string) =>
    [...place.querySelectorAll<HTMLElement>('button, [role=radio]')]
      .find(({ textContent }) => textContent?.trim() === name)!
      .click()
  await rest(1500)
  press('Every day in numbers')
  await rest(300)
  const changes: number[] = []
  // The section starts at 30 days, so each press, including the first, really changes the period.
  for (const period of ['90 days', '7 days', '90 days', '30 days']) {
    changes.push(await drawn(() => press(period)))
    await rest(500)
  }
  root.unmount()
  place.remove()
  return changes
}
