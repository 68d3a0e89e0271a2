import { Extension, type Editor } from '@tiptap/core'
import type { Transaction } from '@tiptap/pm/state'

/** The transaction meta that arms a trigger which was not typed. Its value is the trigger's position after the transaction. */
export const ARM_META = 'suggestionTriggerArming:arm'

export function armSuggestionTrigger(transaction: Transaction, position: number): Transaction {
  return transaction.setMeta(ARM_META, position)
}

// placeholder: whether the trigger at a position was typed just now
export function isTriggerArmedAt(_editor: Editor, _from: number): boolean {
  return false
}

// placeholder: remembers where a trigger was typed, so that pasted or loaded ones open no menu
export const SuggestionTriggerArmingExtension = Extension.create({
  name: 'suggestionTriggerArming',
  priority: 1000,
})
