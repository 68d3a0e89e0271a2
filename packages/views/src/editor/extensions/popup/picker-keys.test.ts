import { expect, it } from 'vitest'
import { isPickerAcceptKey, pickerNavigationDirection } from './picker-keys.ts'

const press = (keys: string) => {
  const names = keys.split('+')
  return {
    key: names.at(-1)!,
    shiftKey: names.includes('Shift'),
    ctrlKey: names.includes('Ctrl'),
    metaKey: names.includes('Cmd'),
    altKey: names.includes('Alt'),
  }
}

it.each([
  ['Enter', 'accept'],
  ['Tab', 'accept'],
  ['Shift+Tab', undefined],
  ['Ctrl+Tab', undefined],
  ['Cmd+Tab', undefined],
  ['Alt+Tab', undefined],
  ['ArrowDown', 'next'],
  ['Shift+ArrowUp', 'prev'],
  ['Ctrl+ArrowDown', 'next'],
  ['Ctrl+n', 'next'],
  ['Ctrl+J', 'next'],
  ['Ctrl+p', 'prev'],
  ['Ctrl+k', 'prev'],
  ['Ctrl+Shift+N', undefined],
  ['Cmd+n', undefined],
  ['Alt+n', undefined],
  ['n', undefined],
])('%s: %s', (keys, meaning) => {
  const event = press(keys)
  expect(isPickerAcceptKey(event) ? 'accept' : pickerNavigationDirection(event)).toBe(meaning)
})
