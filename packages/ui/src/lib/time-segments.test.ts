import { expect, it } from 'vitest'
import { readTime, wrapSegment } from './time-segments.ts'

it.each([
  { value: '24:00', shown: '23:00' },
  { value: '12:60', shown: '12:59' },
  { value: '', shown: '00:00' },
  { value: undefined, hourMin: 8, shown: '08:00' },
  { value: '06:15', hourMin: 8, shown: '08:15' },
  { value: ' 9am', shown: '09:00' },
  { value: '7:5:3', shown: '07:05' },
])('shows $value as $shown', ({ value, hourMin, shown }) => {
  const { hour, minute } = readTime(value, hourMin)
  expect(`${hour}:${minute}`).toBe(shown)
})

it('goes round at both ends', () => {
  expect(wrapSegment('24', 0, 23)).toBe('00')
  expect(wrapSegment('-1', 0, 59)).toBe('59')
  expect(wrapSegment('soon', 3, 23)).toBe('03')
})
