import { expect, it } from 'vitest'
import { placePanel, type PanelSide } from './place-panel.ts'

const viewport = { width: 1000, height: 600 }
const caret = (left: number, top: number) => ({ left, top, bottom: top + 20 }) as DOMRectReadOnly

it.each<[string, PanelSide, DOMRectReadOnly, number, object]>([
  ['above the trigger', 'top', caret(100, 400), 300, { side: 'top', offset: 206, left: 100, room: 386 }],
  ['below it near the top edge', 'top', caret(100, 50), 300, { side: 'bottom', offset: 76, room: 516 }],
  ['where there is more room when neither side has enough', 'top', caret(100, 250), 580, { side: 'bottom' }],
  ['on its side while it fits, also when it was moved there', 'bottom', caret(100, 400), 100, { side: 'bottom' }],
  ['elsewhere when it is cut off', 'bottom', caret(100, 500), 66, { side: 'top' }],
  ['inside the window', 'top', caret(900, 400), 300, { left: 704 }],
  ['inside the window on the left', 'top', caret(-5, 400), 300, { left: 8 }],
])('stands %s', (_where, side, trigger, height, place) =>
  expect(placePanel(trigger, { width: 288, height }, viewport, side)).toMatchObject(place),
)
