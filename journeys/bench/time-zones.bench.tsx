import { timezoneOptions } from '@quorvel/core/schedules/time-zones.ts'
import '@quorvel/ui/styles.css'
import { TimezonePicker } from '@quorvel/views/autopilots/schedule-editor/timezone-picker.tsx'
import { measurePicker } from '@quorvel/views/issues/pickers/pickers.bench.tsx'
import { it } from 'vitest'
import { figure, median } from './figure.ts'

it('searches all time zones', { timeout: 60_000 }, async () => {
  const picker = <TimezonePicker value="UTC" onChange={() => {}} options={timezoneOptions('UTC')} />
  const { opens, keys } = await measurePicker(picker, 1, ['a', 'as', 'asi', 'asia', 'utc+5', 'utc+', ''])
  figure('time zones: opened', median(opens), 'ms', 50)
  figure('time zones: slowest key of a search', Math.max(...keys), 'ms', 50)
})
