/*
 * Checks the colour conversions against known codes and by round trips, and the random colours by
 * their hue distance.
 */
import { expect, it } from 'vitest'
import { hexToHsv, hslToHex, hsvToHex, normalizeHex, randomOptionColor } from './colors.ts'

it.each([
  ['#3B82F6', '#3b82f6'],
  [' 3b82f6 ', '#3b82f6'],
  ['#fa0', '#ffaa00'],
  ['#3b82f', null],
  ['red', null],
])('reads the code %s', (text, hex) => expect(normalizeHex(text)).toBe(hex))

// The list includes greys, colours with each channel as the largest, and #ec4899, whose hue is
// negative before it is wrapped into the range.
it.each(['#000000', '#ffffff', '#808080', '#ef4444', '#22c55e', '#14b8a6', '#a855f7', '#ec4899'])(
  'keeps %s through hue, saturation and brightness',
  (hex) => expect(hsvToHex(hexToHsv(hex)!)).toBe(hex),
)

it('shows the same red at both ends of the hue slider', () =>
  expect(hsvToHex({ h: 360, s: 1, v: 1 })).toBe(hsvToHex({ h: 0, s: 1, v: 1 })))

it.each([
  [0, 1, 0.5, '#ff0000'],
  [210, 0.5, 0.4, '#336699'],
  [300, 1, 0.25, '#800080'],
])('converts hsl(%d, %d, %d)', (hue, saturation, lightness, hex) =>
  expect(hslToHex(hue, saturation, lightness)).toBe(hex),
)

it('never picks a random colour close to the last one', () => {
  let last = '#3b82f6'
  for (let times = 0; times < 200; times += 1) {
    const next = randomOptionColor(last)
    // Hues lie on a circle: 350 and 10 differ by 340 here, but by 20 the shorter way round, hence
    // the minimum below.
    const distance = Math.abs(hexToHsv(next)!.h - hexToHsv(last)!.h)
    // Rounding the colour channels can change the hue by up to a degree.
    expect(Math.min(distance, 360 - distance)).toBeGreaterThan(38)
    last = next
  }
})
