import { getText, getTextSerializersFromSchema, type ChainedCommands, type Command } from '@tiptap/core'
import type { TextBlockKind } from './block-kinds.ts'

/** Replaces mentions and formulas by text, because a code block can only contain text and Tiptap would delete them. */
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

/** Converts code to paragraphs first, which replaces its newline characters by line break nodes. */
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

/**
 * Converts the selected blocks. They are first taken out of lists and quotes, because a list item can't contain a
 * heading, for example.
 */
export const applyTextBlock = (chain: ChainedCommands, kind: TextBlockKind): ChainedCommands =>
  become[kind](chain.command(leaveCode).clearNodes())
