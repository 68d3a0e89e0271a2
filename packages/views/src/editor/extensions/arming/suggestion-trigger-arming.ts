import { Extension, type Editor } from '@tiptap/core'
import type { Node } from '@tiptap/pm/model'
import { Plugin, PluginKey, type Transaction } from '@tiptap/pm/state'
import { carryThrough } from './carry-through.ts'

/** Every letter that opens a menu at the caret. */
export const TRIGGER_CHARS: ReadonlySet<string> = new Set(['@', '/'])

/** The transaction meta that arms a trigger which was not typed. Its value is the trigger's position after the transaction. */
export const ARM_META = 'suggestionTriggerArming:arm'

export function armSuggestionTrigger(transaction: Transaction, position: number): Transaction {
  return transaction.setMeta(ARM_META, position)
}

/**
 * Menus ask while a transaction is being applied, when the editor still shows its previous state. This is the state to come:
 * arming is the first to know it.
 */
const armedPositions = new WeakMap<Editor, number | null>()

/** Whether the trigger at a position was typed just now, or put there by a control of the editor. */
export const isTriggerArmedAt = (editor: Editor, from: number): boolean => armedPositions.get(editor) === from

export const lastTriggerIndex = (typed: string): number =>
  Math.max(...Array.from(TRIGGER_CHARS, (trigger) => typed.lastIndexOf(trigger)))

export const stillHoldsTrigger = (doc: Node, position: number): boolean =>
  position >= 0 &&
  position + 1 <= doc.content.size &&
  TRIGGER_CHARS.has(doc.textBetween(position, position + 1, '\n', '\n'))

/** Where the trigger is after a transaction, or nothing once the person has turned to something else. */
function followTrigger(transaction: Transaction, armed: number, isComposing: boolean): number | null {
  const { docChanged, selectionSet, selection, doc } = transaction
  if (selectionSet && !docChanged && !isComposing) return null
  const position = docChanged ? carryThrough(transaction).map(armed, -1) : armed
  return stillHoldsTrigger(doc, position) && selection.empty && selection.from > position ? position : null
}

/** Remembers where a trigger was typed, so that a pasted, loaded or restored one opens no menu. */
export const SuggestionTriggerArmingExtension = Extension.create({
  name: 'suggestionTriggerArming',
  // Before every menu.
  priority: 1000,
  addProseMirrorPlugins() {
    const { editor } = this
    /** What was typed is told before the transaction that inserts it. */
    let typed: number | null = null
    return [
      new Plugin<number | null>({
        key: new PluginKey('suggestionTriggerArming'),
        props: {
          handleTextInput(_view, from, _to, text) {
            const index = lastTriggerIndex(text)
            if (index >= 0) typed = from + index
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
