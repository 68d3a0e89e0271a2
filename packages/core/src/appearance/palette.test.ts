import { expect, it } from 'vitest'
import { labelTextColor, PALETTE_PRESETS, PALETTE_SLOTS, paletteColor, paletteSlot } from './palette.ts'

it('finds the slot of a colour by its hue', () => {
  expect(PALETTE_SLOTS.map((slot) => paletteSlot(PALETTE_PRESETS[slot]))).toEqual([...PALETTE_SLOTS])
  const others = {
    '#000000': 'gray',
    '#ffffff': 'gray',
    '#808080': 'gray',
    '#7f1d1d': 'red',
    '#fecaca': 'red',
    '#8b4513': 'orange',
    '#00ffff': 'teal',
    '#ff00ff': 'purple',
    ' #EF4444 ': 'red',
    '#abc': null,
    '#aabbccdd': null,
    red: null,
    '': null,
  }
  for (const [colour, slot] of Object.entries(others)) expect([colour, paletteSlot(colour)]).toEqual([colour, slot])
})

it('paints a colour through its slot, and leaves alone what is none', () => {
  expect(paletteColor('ef4444')).toBe('var(--palette-red, ef4444)')
  for (const other of ['#abc', 'url(https://team.example/seen.png)', '', null, undefined])
    expect(paletteColor(other)).toBe(other)
})

it('writes on a colour in dark or light', () => {
  const dark = ['#f97316', '#eab308', '#ffffff', 'no colour', null]
  const light = ['#22c55e', '#3b82f6', '#000000']
  expect(dark.map(labelTextColor)).toEqual(dark.map(() => '#111827'))
  expect(light.map(labelTextColor)).toEqual(light.map(() => '#f9fafb'))
})
