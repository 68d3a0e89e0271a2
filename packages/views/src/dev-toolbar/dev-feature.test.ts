/*
 * Checks the keys that `devCommands` builds: `feature/action` for an action without choices, and
 * `feature/action=value` for each choice, in list order.
 */
import { expect, it } from 'vitest'
import { devCommands, type DevFeature } from './dev-feature.ts'

it('makes a command of each action, and of each of its choices', () => {
  const run = () => {}
  // An empty value still makes a command of its own, with a key that ends in `=`.
  const choices = ['', '2.1'].map((value) => ({ value, label: value || 'none' }))
  const features: DevFeature[] = [
    { id: 'deck', group: 'Prompts', title: 'Deck', actions: [{ id: 'seen', title: 'Seen', choices, run }] },
    { id: 'cache', group: 'Data', title: 'Cache', actions: [{ id: 'reset', title: 'Reset', run }] },
  ]
  expect(devCommands(features).map(({ key }) => key)).toEqual(['deck/seen=', 'deck/seen=2.1', 'cache/reset'])
})
