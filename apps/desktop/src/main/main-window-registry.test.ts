/*
 * Takes one registry of three windows through focus changes, lookups, a workspace change and a
 * removal, so each expectation depends on the state left by the lines before it.
 */
import { expect, it } from 'vitest'
import { MainWindowRegistry } from './main-window-registry.ts'

it('finds the window that was last in use', () => {
  const [a, b, c, stranger] = [{ n: 1 }, { n: 2 }, { n: 3 }, { n: 4 }]
  const registry = new MainWindowRegistry<object>()
  registry.add(a, 'acme')
  registry.add(b, 'acme')
  registry.add(c, undefined)
  registry.focus(a)
  // An unregistered window must not enter the focus order, which stays a, c, b after this call.
  registry.focus(stranger)

  expect(registry.mostRecent()).toBe(a)
  expect(registry.mostRecent(a)).toBe(c)
  expect(registry.findByWorkspace('acme')).toBe(a)
  expect(registry.findByWorkspace('acme', a)).toBe(b)
  expect(registry.otherWorkspaces(c)).toEqual(['acme'])

  expect([
    registry.setWorkspace(c, 'labs'),
    registry.setWorkspace(c, 'labs'),
    registry.setWorkspace(stranger, 'ops'),
  ]).toEqual([true, false, false])
  registry.remove(a)
  expect(registry.all()).toEqual([b, c])
  expect(registry.findByWorkspace('acme', b)).toBeUndefined()
  expect(registry.mostRecent()).toBe(c)
})
