/*
 * Checks the whole template list against the cron conversion and the English texts, so that a
 * schedule that doesn't survive as cron or a missing text fails here.
 */
import { createI18n } from '@quorvel/core/i18n/create-i18n.ts'
import type { Lookup } from '@quorvel/core/lib/use-t.ts'
import english from '@quorvel/core/locales/en.ts'
import { describeSchedule } from '@quorvel/core/schedules/describe-schedule.ts'
import { parseCron, toCron } from '@quorvel/core/schedules/schedule-config.ts'
import { expect, it } from 'vitest'
import { AUTOPILOT_TEMPLATES } from './autopilot-templates.ts'

const t = createI18n('en', { en: english }).getFixedT(null, 'autopilots') as unknown as Lookup

it('has a title, a summary and a schedule that the server takes for each template', () => {
  const shown = AUTOPILOT_TEMPLATES.map(({ id, schedule }) => {
    const config = { ...schedule, timezone: 'UTC', raw: null }
    // Cron text and back must give the same config, so a time or a choice of days that cron can't
    // carry shows up as a difference.
    expect(parseCron(toCron(config), '')).toEqual(config)
    // i18next answers a missing key with the key itself, which would contain `templates` here.
    expect(t(($) => $.templates[id].summary)).not.toContain('templates')
    return `${t(($) => $.templates[id].title)}: ${describeSchedule(t, config)}`
  })
  expect(shown).toEqual([
    'Daily news digest: At 09:00 · every day',
    'Review reminder: At 10:00 · Monday to Friday',
    'Bug triage: At 09:00 · Monday to Friday',
    'Weekly progress report: At 17:00 · Monday',
    'Dependency audit: At 08:00 · Monday',
    'Documentation check: At 14:00 · Monday',
  ])
})
