import { expect, it, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { useEscapeFromFrames } from './window-shortcuts.ts'

it('closes the dialog around a frame by Escape only when it is pressed twice in a row there', async () => {
  let press!: (isAgain: boolean) => void
  vi.stubGlobal('desktopAPI', {
    onEscape(callback: typeof press) {
      press = callback
      return () => {}
    },
  })
  await renderHook(() => useEscapeFromFrames())
  document.body.innerHTML = '<iframe></iframe><div role="dialog"><button>Close</button><iframe></iframe></div>'
  const [outside, inside] = [...document.querySelectorAll('iframe')]
  const close = vi.fn()
  document.querySelector('[role=dialog]')!.addEventListener('keydown', close)
  const pressIn = (element: HTMLElement | undefined, isAgain: boolean) => {
    element?.focus()
    press(isAgain)
    return close.mock.calls.length
  }
  expect(pressIn(inside, false)).toBe(0)
  // With `false`, another key was pressed since the last Escape, so this one counts as the first.
  expect(pressIn(inside, false)).toBe(0)
  // An Escape in a frame also counts as the first if the one before it was pressed outside the frame.
  expect(pressIn(document.querySelector('button')!, true)).toBe(0)
  expect(pressIn(inside, true)).toBe(0)
  expect(pressIn(inside, true)).toBe(1)
  expect(pressIn(outside, true)).toBe(1)
  expect(pressIn(outside, true)).toBe(1)
})
