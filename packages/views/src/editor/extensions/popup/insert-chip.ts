import type { Editor, Range } from '@tiptap/core'

interface Chip {
  type: 'mention' | 'slashCommand'
  id: string
  label: string
}

/** Puts a chip, and the caret behind one space after it, in the place of a trigger and what was typed after it. */
export function insertChip(
  { state, view }: Editor,
  { from, to }: Range,
  { type, ...attributes }: Chip,
  more = {},
): void {
  const { schema, tr, doc, selection } = state
  const hasSpace = selection.$to.nodeAfter?.text?.startsWith(' ') ?? false
  // The caret is at the end of the trigger's text, whose formatting goes on behind the chip.
  const marks = doc.resolve(to).marks()
  const chip = schema.node(type, { ...attributes, ...more }, undefined, marks)
  view.dispatch(tr.replaceWith(from, hasSpace ? to + 1 : to, [chip, schema.text(' ', marks)]).scrollIntoView())
  view.focus()
}
