import { Extension, type Editor } from '@tiptap/core'
import type { Node } from '@tiptap/pm/model'
import { Plugin, PluginKey, type Transaction } from '@tiptap/pm/state'
import { carryThrough } from './carry-through.ts'

/** All characters that open a menu at the caret. Japanese input methods type the full-width "＠". */
export const TRIGGER_CHARS: ReadonlySet<string> = new Set(['@', '＠', '/'])

/**
 * Transaction metadata that arms a trigger which was inserted by code. Its value is the trigger's position after
 * the transaction.
 */
export const ARM_META = 'suggestionTriggerArming:arm'

export function armSuggestionTrigger(transaction: Transaction, position: number): Transaction {
  return transaction.setMeta(ARM_META, position)
}

/**
 * The position of the armed trigger in each editor. Menus read it while a transaction is being applied. At that
 * time the editor still has its previous state, so a plugin state could not be used.
 */
const armedPositions = new WeakMap<Editor, number | null>()

/** Whether the trigger at this position was just typed, or inserted by a button of the editor. */
export const isTriggerArmedAt = (editor: Editor, from: number): boolean => armedPositions.get(editor) === from

export const lastTriggerIndex = (typed: string): number =>
  Math.max(...Array.from(TRIGGER_CHARS, (trigger) => typed.lastIndexOf(trigger)))

export const stillHoldsTrigger = (doc: Node, position: number): boolean =>
  position >= 0 &&
  position + 1 <= doc.content.size &&
  TRIGGER_CHARS.has(doc.textBetween(position, position + 1, '\n', '\n'))

/** Returns the trigger's position after a transaction, or null if the user has moved on. */
function followTrigger(transaction: Transaction, armed: number, isComposing: boolean): number | null {
  const { docChanged, selectionSet, selection, doc } = transaction
  if (selectionSet && !docChanged && !isComposing) return null
  const position = docChanged ? carryThrough(transaction).map(armed, -1) : armed
  return stillHoldsTrigger(doc, position) && selection.empty && selection.from > position ? position : null
}

/** Tracks which triggers were typed, so that pasted, loaded or restored text doesn't open a menu. */
export const SuggestionTriggerArmingExtension = Extension.create({
  name: 'suggestionTriggerArming',
  // Runs before all menus.
  priority: 1000,
  addProseMirrorPlugins() {
    const { editor } = this
    /** `handleTextInput` is called before the transaction that inserts the text. */
    let typed: number | null = null
    return [
      new Plugin<number | null>({
        key: new PluginKey('suggestionTriggerArming'),
        props: {
          handleTextInput(_view, from, _to, text) {
            const index = lastTriggerIndex(text)
            // Text can't start before 1, but the selection of everything does.
            if (index >= 0) typed = Math.max(1, from) + index
            return false
          },
        },
        state: {
          init() {
            armedPositions.set(editor, null)
            return null
          },
          apply(transaction, armed) {
            const asked: unknown = typed ?? transaction.getMeta(ARM_META)
            typed = null
            const next =
              typeof asked === 'number'
                ? asked
                : armed === null
                  ? null
                  : followTrigger(transaction, armed, editor.view.composing)
            armedPositions.set(editor, next)
            return next
          },
        },
      }),
    ]
  },
})
