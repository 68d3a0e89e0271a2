import { SHORTCUT_ACTION_BY_ID, type ShortcutActionId } from '@quorvel/core/shortcuts/shortcut-actions.ts'
import { shortcutChordEquals, shortcutFirstStep, type ShortcutChord } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import { isShortcutModifierKey, shortcutMatchesEvent } from '@quorvel/core/shortcuts/shortcut-event.ts'
import { getShortcut } from '@quorvel/core/shortcuts/shortcut-store.ts'
import {
  isEditableShortcutTarget,
  isPortalLayerShortcutTarget,
  shouldIgnoreGlobalShortcutEvent,
} from '@quorvel/core/shortcuts/shortcut-target.ts'

/** How long the second key of two may take. */
const SHORTCUT_SEQUENCE_TIMEOUT_MS = 1200

export type ShortcutRunners<Action extends ShortcutActionId = ShortcutActionId> = Partial<Record<Action, () => void>>

interface ListenOptions {
  /** What can be done now. The keys of anything else are left alone. */
  runners: () => ShortcutRunners
  isDialogOpen: () => boolean
}

const canRunFrom = (action: ShortcutActionId, target: EventTarget | null) =>
  SHORTCUT_ACTION_BY_ID[action].allowInEditable || !isEditableShortcutTarget(target)

/** Runs actions by the keys that they have at that moment. Answers how to stop. */
export function listenForShortcuts({ runners, isDialogOpen }: ListenOptions): () => void {
  let pending: { step: ShortcutChord; timer: ReturnType<typeof setTimeout> } | undefined
  const dropPending = () => {
    clearTimeout(pending?.timer)
    pending = undefined
  }
  const actions = () => Object.entries(runners()) as [ShortcutActionId, () => void][]

  const onSingleChord = (event: KeyboardEvent) => {
    if (shouldIgnoreGlobalShortcutEvent(event)) return
    // Letters choose an entry in an open menu.
    if (!(event.ctrlKey || event.metaKey) && isPortalLayerShortcutTarget(event.target)) return
    const found = actions().find(
      ([action]) => canRunFrom(action, event.target) && shortcutMatchesEvent(getShortcut(action), event),
    )
    if (!found) return
    event.preventDefault()
    found[1]()
  }

  const onSequence = (event: KeyboardEvent) => {
    if (shouldIgnoreGlobalShortcutEvent(event) || isShortcutModifierKey(event.key)) return
    const first = pending?.step
    dropPending()
    if (isEditableShortcutTarget(event.target) || isPortalLayerShortcutTarget(event.target) || isDialogOpen()) return

    const sequences = actions().flatMap(([action, run]) => {
      const chord = getShortcut(action)
      return chord?.then ? { first: shortcutFirstStep(chord), second: chord.then, run } : []
    })
    const matched = sequences.find((sequence) =>
      first
        ? shortcutChordEquals(sequence.first, first) && shortcutMatchesEvent(sequence.second, event)
        : shortcutMatchesEvent(sequence.first, event),
    )
    if (!matched) return
    event.preventDefault()
    event.stopImmediatePropagation()
    if (first) matched.run()
    else pending = { step: matched.first, timer: setTimeout(dropPending, SHORTCUT_SEQUENCE_TIMEOUT_MS) }
  }

  // Sequences come before everybody, single keys after the focused element has had its turn.
  window.addEventListener('keydown', onSequence, true)
  document.addEventListener('keydown', onSingleChord)
  return () => {
    dropPending()
    window.removeEventListener('keydown', onSequence, true)
    document.removeEventListener('keydown', onSingleChord)
  }
}
