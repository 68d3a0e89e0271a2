import { afterEach, expect, it } from 'vitest'
import type { OperatingSystem } from '../desktop/bridge.ts'
import { SHORTCUT_ACTIONS, type ShortcutActionId } from './shortcut-actions.ts'
import {
  createShortcutChord,
  createShortcutSequence,
  formatShortcut,
  shortcutChordEquals,
  shortcutFirstStep,
  withSecondStep,
  type ShortcutChord,
} from './shortcut-chord.ts'
import { shortcutFromEvent, shortcutMatchesEvent, type KeyPress } from './shortcut-event.ts'
import { configureShortcutPlatform, configureShortcutRuntime, detectShortcutPlatform } from './shortcut-platform.ts'
import { isReservedShortcut, isShortcutAllowedForAction } from './shortcut-policy.ts'
import { findShortcutConflict, getShortcut, useShortcutStore } from './shortcut-store.ts'
import { migrateShortcutState } from './stored-shortcuts.ts'

/** Parses "primary+shift+J", or "G I" for a sequence. */
function chord(text: string): ShortcutChord {
  const [first = '', then] = text.split(' ')
  if (then) return createShortcutSequence(first, chord(then))
  const parts = first.split('+')
  const key = parts.pop()!
  return createShortcutChord(key, Object.fromEntries(parts.map((name) => [name, true])))
}

/** Creates a key event from text such as "meta+alt+g". */
function press(text: string, code = '', altGraph = false): KeyPress {
  const parts = text.split('+')
  return {
    key: parts.pop()!,
    code,
    metaKey: parts.includes('meta'),
    ctrlKey: parts.includes('ctrl'),
    altKey: parts.includes('alt'),
    shiftKey: parts.includes('shift'),
    getModifierState: (name) => altGraph && name === 'AltGraph',
  }
}

afterEach(() => {
  configureShortcutPlatform(null)
  configureShortcutRuntime(null)
  useShortcutStore.getState().resetAll()
})

it('has a default for each action that no other one takes', () => {
  const defaults = SHORTCUT_ACTIONS.flatMap(({ defaultShortcut }) => defaultShortcut ?? [])
  expect([SHORTCUT_ACTIONS.length, defaults.length]).toEqual([39, 32])
  const clashes = SHORTCUT_ACTIONS.map(
    ({ id, defaultShortcut }) => defaultShortcut && findShortcutConflict(id, defaultShortcut),
  )
  expect(clashes.filter(Boolean)).toEqual([])
})

it.each([
  { signals: { platform: 'Darwin' }, platform: 'macos' },
  { signals: { userAgentData: { platform: ' ' }, platform: 'Win32' }, platform: 'windows' },
  { signals: { platform: '', userAgent: 'Mozilla/5.0 (X11; Linux x86_64)' }, platform: 'linux' },
  { signals: {}, platform: 'unknown' },
])('reads $signals as $platform', ({ signals, platform }) => {
  expect(detectShortcutPlatform(signals)).toBe(platform)
})

it.each<{ event: KeyPress; platform: OperatingSystem; reads: string | null; also?: string }>([
  { event: press('k'), platform: 'linux', reads: 'K' },
  { event: press('shift+K'), platform: 'linux', reads: 'shift+K' },
  { event: press('ctrl+k'), platform: 'windows', reads: 'primary+K' },
  { event: press('meta+k'), platform: 'windows', reads: 'meta+K' },
  { event: press('meta+k'), platform: 'macos', reads: 'primary+K' },
  { event: press('ctrl+ArrowUp'), platform: 'macos', reads: 'control+Up' },
  { event: press('alt+©', 'KeyG'), platform: 'macos', reads: 'alt+G', also: 'alt+©' },
  { event: press('alt+Dead', 'KeyE'), platform: 'macos', reads: 'alt+E' },
  // Keyboards for Russian and Korean.
  { event: press('ctrl+л', 'KeyK'), platform: 'linux', reads: 'primary+K', also: 'primary+л' },
  { event: press('ㅓ', 'KeyJ'), platform: 'windows', reads: 'J' },
  { event: press('ö', 'Semicolon'), platform: 'windows', reads: 'ö' },
  { event: press('ctrl+alt+k', 'KeyK', true), platform: 'windows', reads: null },
  { event: press('shift+Shift'), platform: 'linux', reads: null },
  { event: press('Dead'), platform: 'linux', reads: null },
  { event: { ...press('x'), key: undefined as unknown as string }, platform: 'linux', reads: null },
])('reads $event.key on $platform as $reads', ({ event, platform, reads, also }) => {
  expect(shortcutFromEvent(event, platform)).toEqual(reads && chord(reads))
  const written = [reads, also].flatMap((text) => (text ? chord(text) : []))
  expect(written.filter((known) => !shortcutMatchesEvent(known, event, platform))).toEqual([])
  for (const other of [null, chord('G I'), chord('shift+alt+K')])
    expect(shortcutMatchesEvent(other, event, platform)).toBe(false)
})

it('matches a sign that needs Shift on this keyboard', () => {
  expect(shortcutMatchesEvent(chord('primary+/'), press('ctrl+shift+/', 'Digit7'), 'linux')).toBe(true)
  expect(shortcutMatchesEvent(chord('primary+J'), press('ctrl+shift+J'), 'linux')).toBe(false)
})

it.each([
  ['primary+shift+J', '⇧⌘J', 'Ctrl+Shift+J'],
  ['primary+Minus', '⌘−', 'Ctrl+-'],
  ['primary+Enter', '⌘↵', 'Ctrl+Enter'],
  ['meta+K', 'MetaK', 'Win+K'],
  ['G I', 'G I', 'G I'],
])('writes %s as %s or %s', (text, mac, windows) => {
  expect([formatShortcut(chord(text), 'macos'), formatShortcut(chord(text), 'windows')]).toEqual([mac, windows])
  expect(formatShortcut(null)).toBe('—')
})

it('tells a sequence from its first step', () => {
  expect(shortcutChordEquals(chord('G I'), chord('G'))).toBe(false)
  expect(shortcutChordEquals(shortcutFirstStep(chord('G I')), chord('G'))).toBe(true)
  expect(shortcutChordEquals(chord('G I'), chord('G C'))).toBe(false)
})

it.each<[string, OperatingSystem, 'desktop' | 'web', boolean]>([
  ['shift+F5', 'macos', 'desktop', true],
  ['alt+shift+Tab', 'windows', 'desktop', true],
  ['control+shift+Left', 'macos', 'desktop', true],
  ['meta+K', 'linux', 'desktop', true],
  ['primary+P', 'linux', 'web', true],
  ['primary+P', 'linux', 'desktop', false],
  ['primary+shift+P', 'linux', 'desktop', true],
  ['primary+3', 'linux', 'desktop', true],
  ['primary+K', 'macos', 'web', false],
])('%s on %s in a %s window is taken: %s', (text, platform, runtime, isTaken) => {
  expect(isReservedShortcut(chord(text), platform, runtime)).toBe(isTaken)
})

it.each<[ShortcutActionId, string[], string[]]>([
  ['send', ['Enter', 'primary+Enter'], ['shift+Enter', 'primary+shift+Enter', 'primary+K']],
  ['voiceInput', ['alt+Space', 'alt+F2', 'primary+K'], ['alt+V', 'V']],
  ['openSearch', ['primary+shift+K'], ['K', 'shift+K', 'alt+K']],
  ['createIssue', ['C', 'shift+Enter', 'alt+C'], ['Enter', 'Tab', 'primary+Tab', 'G C']],
  ['goUsage', ['G U', 'U'], ['Escape']],
])('%s takes %s and not %s', (id, allowed, refused) => {
  const isAllowed = (text: string) => isShortcutAllowedForAction(id, chord(text), 'linux', 'desktop')
  expect(allowed.filter((text) => !isAllowed(text))).toEqual([])
  expect(refused.filter(isAllowed)).toEqual([])
})

it('keeps of stored shortcuts what still makes sense', () => {
  configureShortcutPlatform('linux')
  const { modifiers } = chord('K')
  const stored = {
    createIssue: chord('alt+C'),
    openSearch: null,
    goUsage: chord('G U'),
    goSkills: withSecondStep(chord('G'), null!),
    goSquads: withSecondStep(chord('G'), chord('G S')),
    toggleSidebar: { key: 'B', modifiers: { ...modifiers, primary: 'true' } },
    send: chord('primary+K'),
    gone: chord('K'),
  }
  const kept = { createIssue: chord('alt+C'), openSearch: null, goUsage: chord('G U') }
  expect(migrateShortcutState({ overrides: stored }, 2)).toEqual({ overrides: kept })
  for (const broken of [null, 'x', [], { overrides: 3 }])
    for (const version of [1, 2]) expect(migrateShortcutState(broken, version)).toEqual({ overrides: {} })
})

it('brings the old written form up', () => {
  const overrides = { newChat: 'Mod+Shift+K', createIssue: 'Cmd+K', toggleChat: 'Mod+', openSearch: null, send: 4 }
  expect(migrateShortcutState({ overrides }, 1)).toEqual({
    overrides: { newChat: chord('primary+shift+K'), openSearch: null },
  })
})

it('finds the action that a new shortcut would clash with', () => {
  const { setShortcut, resetShortcut } = useShortcutStore.getState()
  expect(findShortcutConflict('goUsage', chord('G'))).toBe('goInbox')
  expect(findShortcutConflict('goUsage', chord('C X'))).toBe('createIssue')
  expect(findShortcutConflict('goUsage', chord('G X'))).toBeNull()
  configureShortcutPlatform('macos')
  setShortcut('archiveInboxItem', chord('alt+©'))
  expect(findShortcutConflict('goUsage', chord('alt+G'), press('alt+©', 'KeyG'))).toBe('archiveInboxItem')
  setShortcut('archiveInboxItem', null)
  expect([getShortcut('archiveInboxItem'), findShortcutConflict('goUsage', chord('E'))]).toEqual([null, null])
  resetShortcut('archiveInboxItem')
  expect(findShortcutConflict('goUsage', chord('E'))).toBe('archiveInboxItem')
})
