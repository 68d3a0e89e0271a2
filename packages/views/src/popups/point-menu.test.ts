import { expect, it } from 'vitest'
import { CLOSED_ROW_MENU, nextRowMenuState, type RowMenuState } from './point-menu.ts'

const point = { x: 4, y: 2 }
const atPointer: RowMenuState = { open: true, point }

it.each([
  {
    when: 'the pointer leaves the button of a menu that a right-click opened',
    menu: atPointer,
    reason: 'trigger-hover',
  },
  { when: 'Escape closes it', menu: atPointer, reason: 'escape-key', next: { open: false, point } },
  {
    when: 'the pointer leaves the button that opened it',
    menu: { open: true },
    reason: 'trigger-hover',
    next: { open: false },
  },
  {
    when: 'its button is pressed',
    menu: { open: false, point },
    open: true,
    reason: 'trigger-press',
    next: { open: true },
  },
  {
    when: 'its button is pressed first',
    menu: CLOSED_ROW_MENU,
    open: true,
    reason: 'trigger-press',
    next: { open: true },
  },
])('a row’s menu becomes $next when $when', ({ menu, open = false, reason, next }) => {
  expect(nextRowMenuState(menu, open, reason)).toEqual(next)
})
