import type { ShortcutActionId } from '@quorvel/core/shortcuts/shortcut-actions.ts'
import { shortcutFirstStep, withSecondStep, type ShortcutChord } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import { isShortcutModifierKey, shortcutFromEvent, type KeyPress } from '@quorvel/core/shortcuts/shortcut-event.ts'
import {
  canStartShortcutSequence,
  isReservedShortcut,
  isShortcutAllowedForAction,
} from '@quorvel/core/shortcuts/shortcut-policy.ts'
import { findShortcutConflict } from '@quorvel/core/shortcuts/shortcut-store.ts'

export type CaptureError =
  | { kind: 'reserved' | 'send' | 'unsafe' | 'unrecognized' }
  | { kind: 'conflict'; action: ShortcutActionId }

/** The state while the user enters a new shortcut for an action. */
export interface ShortcutRecording {
  action: ShortcutActionId
  /** The first chord of a two-step shortcut. */
  pending?: ShortcutChord
  error?: CaptureError
}

/** The result of a key press: the next state of the recording, or the shortcut to store. `store: null` removes the action's shortcut. */
export type RecorderStep = { next: ShortcutRecording | undefined } | { store: ShortcutChord | null }

const clears = (key: string) => key === 'Backspace' || key === 'Delete'

/** Handles a key press. Callers must ignore repeated keys and those of an input method. */
export function recordKey(recording: ShortcutRecording, press: KeyPress): RecorderStep {
  const { action, pending } = recording
  if (press.key === 'Escape') return { next: undefined }
  if (clears(press.key)) return pending ? { next: { action } } : { store: null }
  if (pending && press.key === 'Enter') return commit(recording, pending)

  const chord = shortcutFromEvent(press)
  if (!chord)
    return { next: isShortcutModifierKey(press.key) ? recording : { ...recording, error: { kind: 'unrecognized' } } }
  if (pending) return commit(recording, withSecondStep(pending, chord))
  return canStartShortcutSequence(action, chord)
    ? { next: { action, pending: chord } }
    : commit(recording, chord, press)
}

/** Validates a shortcut. If it is invalid, returns an error and continues the recording, so that the user can try other keys. */
function commit(recording: ShortcutRecording, chord: ShortcutChord, press?: KeyPress): RecorderStep {
  const refuse = (error: CaptureError): RecorderStep => ({ next: { ...recording, error } })
  const { action } = recording
  if (isReservedShortcut(shortcutFirstStep(chord))) return refuse({ kind: 'reserved' })
  if (!isShortcutAllowedForAction(action, chord)) return refuse({ kind: action === 'send' ? 'send' : 'unsafe' })
  const taken = findShortcutConflict(action, chord, press)
  return taken ? refuse({ kind: 'conflict', action: taken }) : { store: chord }
}
