import { createDeviceStore } from '../platform/device-store.ts'
import { SHORTCUT_ACTION_BY_ID, SHORTCUT_ACTIONS, type ShortcutActionId } from './shortcut-actions.ts'
import { shortcutChordEquals, shortcutFirstStep, type ShortcutChord } from './shortcut-chord.ts'
import { shortcutMatchesEvent, type KeyPress } from './shortcut-event.ts'
import { migrateShortcutState, type ShortcutOverrides } from './stored-shortcuts.ts'

interface ShortcutState {
  overrides: ShortcutOverrides
  /** Null disables the action's shortcut. */
  setShortcut: (actionId: ShortcutActionId, chord: ShortcutChord | null) => void
  /** Restores the default. */
  resetShortcut: (actionId: ShortcutActionId) => void
  resetAll: () => void
}

const SHORTCUTS_KEY = 'quorvel_shortcuts'
const SHORTCUTS_VERSION = 2

/** Shortcuts that the person has changed, stored on this device. */
export const useShortcutStore = createDeviceStore<ShortcutState>(
  (set) => ({
    overrides: {},
    setShortcut: (actionId, chord) => set(({ overrides }) => ({ overrides: { ...overrides, [actionId]: chord } })),
    resetShortcut: (actionId) => set(({ overrides: { [actionId]: _dropped, ...rest } }) => ({ overrides: rest })),
    resetAll: () => set({ overrides: {} }),
  }),
  {
    name: SHORTCUTS_KEY,
    version: SHORTCUTS_VERSION,
    partialize: ({ overrides }) => ({ overrides }),
    migrate: migrateShortcutState,
    merge: (stored, current) => ({ ...current, ...migrateShortcutState(stored, SHORTCUTS_VERSION) }),
  },
)

/** The current shortcut of an action: the person's own, which can be null, or else the default. */
export const resolveShortcut = (overrides: ShortcutOverrides, actionId: ShortcutActionId): ShortcutChord | null => {
  const chosen = overrides[actionId]
  return chosen === undefined ? SHORTCUT_ACTION_BY_ID[actionId].defaultShortcut : chosen
}

export const getShortcut = (actionId: ShortcutActionId): ShortcutChord | null =>
  resolveShortcut(useShortcutStore.getState().overrides, actionId)

export const useShortcut = (actionId: ShortcutActionId): ShortcutChord | null =>
  useShortcutStore(({ overrides }) => resolveShortcut(overrides, actionId))

/**
 * Finds the action that already uses a chord. `event` is the recorded key press. It is also needed to find shortcuts
 * that were stored with the character that Option composes.
 */
export function findShortcutConflict(
  id: ShortcutActionId,
  chord: ShortcutChord,
  event?: KeyPress,
): ShortcutActionId | null {
  const clashes = (taken: ShortcutChord): boolean => {
    if (shortcutChordEquals(taken, chord)) return true
    if (event && !chord.then && shortcutMatchesEvent(taken, event)) return true
    // A key can't be both a shortcut and the first step of a sequence.
    const isMixed = (taken.then === undefined) !== (chord.then === undefined)
    return isMixed && shortcutChordEquals(shortcutFirstStep(taken), shortcutFirstStep(chord))
  }
  const found = SHORTCUT_ACTIONS.find((other) => {
    const taken = other.id === id ? null : getShortcut(other.id)
    return taken !== null && clashes(taken)
  })
  return found?.id ?? null
}
