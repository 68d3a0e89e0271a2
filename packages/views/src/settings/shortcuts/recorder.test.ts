import type { ShortcutActionId } from '@quorvel/core/shortcuts/shortcut-actions.ts'
import { createShortcutChord, createShortcutSequence } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import type { KeyPress } from '@quorvel/core/shortcuts/shortcut-event.ts'
import { configureShortcutPlatform, configureShortcutRuntime } from '@quorvel/core/shortcuts/shortcut-platform.ts'
import { useShortcutStore } from '@quorvel/core/shortcuts/shortcut-store.ts'
import { beforeEach, expect, it } from 'vitest'
import { recordKey, type ShortcutRecording, type RecorderStep } from './recorder.ts'

beforeEach(() => {
  configureShortcutPlatform('linux')
  configureShortcutRuntime('desktop')
  useShortcutStore.getState().resetAll()
})

/** Creates a key press from a text such as "ctrl+shift+K". */
function press(keys: string): KeyPress {
  const [key = '', ...held] = keys.split('+').toReversed()
  const has = (name: string) => held.includes(name)
  return { key, code: '', ctrlKey: has('ctrl'), shiftKey: has('shift'), altKey: has('alt'), metaKey: has('meta') }
}

/** Passes several key presses to the recorder and returns the last step. */
function record(action: ShortcutActionId, ...keys: string[]): RecorderStep {
  let step: RecorderStep = { next: { action } }
  for (const key of keys) {
    if (!('next' in step) || !step.next) throw new Error('The recording is over')
    step = recordKey(step.next, press(key))
  }
  return step
}
const chord = createShortcutChord
const refused = (kind: string, more = {}) => ({
  next: expect.objectContaining({ error: { kind, ...more } }) as ShortcutRecording,
})

it.each<[ShortcutActionId, string[], unknown]>([
  ['goUsage', ['x'], { store: chord('X') }],
  ['goUsage', ['g', 'u'], { store: createShortcutSequence('G', chord('U')) }],
  ['goUsage', ['g'], { next: { action: 'goUsage', pending: chord('G') } }],
  ['goUsage', ['g', 'Backspace'], { next: { action: 'goUsage' } }],
  ['goUsage', ['g', 'i'], refused('conflict', { action: 'goInbox' })],
  ['goUsage', ['g', 'i', 'u'], { store: createShortcutSequence('G', chord('U')) }],
  ['goUsage', ['g', 'Enter'], refused('conflict', { action: 'goInbox' })],
  ['createIssue', ['Shift'], { next: { action: 'createIssue' } }],
  ['createIssue', ['Dead'], refused('unrecognized')],
  ['createIssue', ['Backspace'], { store: null }],
  ['createIssue', ['Escape'], { next: undefined }],
  ['createIssue', ['F5'], refused('reserved')],
  ['createIssue', ['s'], refused('conflict', { action: 'setIssueStatus' })],
  ['openSearch', ['shift+x'], refused('unsafe')],
  ['send', ['Enter'], { store: chord('Enter') }],
  ['send', ['ctrl+shift+x'], refused('send')],
])('recording %s with %j', (action, keys, step) => expect(record(action, ...keys)).toEqual(step))
