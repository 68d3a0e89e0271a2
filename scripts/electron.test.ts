import { expect, it } from 'vitest'
import { reasonAgainstElectron } from './electron.mjs'

const display = { DISPLAY: ':0' }

it.each([
  { on: 'a desktop', platform: 'linux', userId: 1000, environment: display, reason: undefined },
  { on: 'Wayland', platform: 'linux', userId: 1000, environment: { WAYLAND_DISPLAY: 'w' }, reason: undefined },
  { on: 'Windows', platform: 'win32', userId: undefined, environment: {}, reason: undefined },
  { on: 'a server', platform: 'linux', userId: 1000, environment: {}, reason: 'no display' },
  { on: 'a container', platform: 'linux', userId: 0, environment: display, reason: 'root' },
  { on: 'a desktop', screenshot: 'a.png', platform: 'linux', userId: 1000, environment: display, reason: 'screenshot' },
] as const)('on $on: $reason speaks against Electron', ({ screenshot, reason, ...system }) => {
  const given = reasonAgainstElectron({ screenshot }, system)
  expect(given === undefined).toBe(reason === undefined)
  expect(given ?? '').toContain(reason ?? '')
})
