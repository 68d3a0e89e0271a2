import { getText, getTextSerializersFromSchema, type ChainedCommands, type Command } from '@tiptap/core'
import type { TextBlockKind } from './block-kinds.ts'

/** Code holds nothing but letters, and the framework would drop mentions and formulas. */
const spellOutChips: Command = ({ tr, state: { schema } }) => {
  const { doc, selection, steps } = tr
  const earlier = steps.length
  const textSerializers = getTextSerializersFromSchema(schema)
  doc.nodesBetween(selection.$from.start(), selection.$to.end(), (node, position) => {
    if (!node.isInline || node.isText || node.type === schema.linebreakReplacement) return
    const from = tr.mapping.slice(earlier).map(position)
    tr.insertText(getText(schema.node('paragraph', null, node), { textSerializers }), from, from + node.nodeSize)
  })
  return true
}

/** Only in code is the end of a line a letter. */
const leaveCode: Command = ({ tr, state: { schema } }) => {
  const { from, to } = tr.selection
  tr.setBlockType(from, to, schema.nodes['paragraph']!)
  return true
}

export const becomeCode = (chain: ChainedCommands, language?: string): ChainedCommands =>
  chain.command(spellOutChips).setCodeBlock(language ? { language } : undefined)

const become: Record<TextBlockKind, (chain: ChainedCommands) => ChainedCommands> = {
  paragraph: (chain) => chain,
  heading1: (chain) => chain.setHeading({ level: 1 }),
  heading2: (chain) => chain.setHeading({ level: 2 }),
  heading3: (chain) => chain.setHeading({ level: 3 }),
  bulletList: (chain) => chain.toggleBulletList(),
  orderedList: (chain) => chain.toggleOrderedList(),
  taskList: (chain) => chain.toggleTaskList(),
  blockquote: (chain) => chain.setBlockquote(),
  codeBlock: becomeCode,
}

/** Turns the selected blocks into another kind. They leave their lists and quotes first: an item can't hold a heading. */
export const applyTextBlock = (chain: ChainedCommands, kind: TextBlockKind): ChainedCommands =>
  become[kind](chain.command(leaveCode).clearNodes())
