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

/** One action that waits for its new keys. */
export interface Recording {
  action: ShortcutActionId
  /** The first half of a sequence. */
  pending?: ShortcutChord
  error?: CaptureError
}

/** What a key press leads to. `store` ends the recording; without a chord the action loses its keys. */
export type RecorderStep = { next: Recording | undefined } | { store: ShortcutChord | null }

const clears = (key: string) => key === 'Backspace' || key === 'Delete'

/** Takes a key press that is neither repeated nor part of a word being composed. */
export function recordKey(recording: Recording, press: KeyPress): RecorderStep {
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

/** A refusal stores nothing, and the person can press other keys at once. */
function commit(recording: Recording, chord: ShortcutChord, press?: KeyPress): RecorderStep {
  const refuse = (error: CaptureError): RecorderStep => ({ next: { ...recording, error } })
  const { action } = recording
  if (isReservedShortcut(shortcutFirstStep(chord))) return refuse({ kind: 'reserved' })
  if (!isShortcutAllowedForAction(action, chord)) return refuse({ kind: action === 'send' ? 'send' : 'unsafe' })
  const taken = findShortcutConflict(action, chord, press)
  return taken ? refuse({ kind: 'conflict', action: taken }) : { store: chord }
}
