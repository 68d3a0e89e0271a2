import type { Editor, Range } from '@tiptap/core'

interface Chip {
  type: 'mention' | 'slashCommand'
  id: string
  label: string
}

/** Replaces the trigger and the text after it by a chip and a space, and puts the caret after them. */
export function insertChip(
  { state, view }: Editor,
  { from, to }: Range,
  { type, ...attributes }: Chip,
  more = {},
): void {
  const { schema, tr, doc, selection } = state
  const hasSpace = selection.$to.nodeAfter?.text?.startsWith(' ') ?? false
  // Use the formatting at the end of the trigger's text for the space as well.
  const marks = doc.resolve(to).marks()
  const chip = schema.node(type, { ...attributes, ...more }, undefined, marks)
  view.dispatch(tr.replaceWith(from, hasSpace ? to + 1 : to, [chip, schema.text(' ', marks)]).scrollIntoView())
  view.focus()
  // A space already follows the chip. Ignore the one that many people type out of habit.
  const skipSpace = (event: InputEvent) => {
    const { $from, empty } = view.state.selection
    const isAfterSpace = empty && $from.nodeBefore?.text === ' '
    const isAfterChip = isAfterSpace && $from.parent.childBefore($from.parentOffset - 1).node?.type.name === type
    if (event.data === ' ' && isAfterChip) event.preventDefault()
  }
  view.dom.addEventListener('beforeinput', skipSpace, { once: true })
}
