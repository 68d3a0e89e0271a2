import type { ChainedCommands } from '@tiptap/core'
import type { TextBlockKind } from './block-kinds.ts'

const become: Record<TextBlockKind, (chain: ChainedCommands) => ChainedCommands> = {
  paragraph: (chain) => chain,
  heading1: (chain) => chain.setHeading({ level: 1 }),
  heading2: (chain) => chain.setHeading({ level: 2 }),
  heading3: (chain) => chain.setHeading({ level: 3 }),
  bulletList: (chain) => chain.toggleBulletList(),
  orderedList: (chain) => chain.toggleOrderedList(),
  taskList: (chain) => chain.toggleTaskList(),
  blockquote: (chain) => chain.setBlockquote(),
  codeBlock: (chain) => chain.setCodeBlock(),
}

/** Turns the selected blocks into another kind. They leave their lists and quotes first: an item can't hold a heading. */
export const applyTextBlock = (chain: ChainedCommands, kind: TextBlockKind): ChainedCommands =>
  become[kind](chain.clearNodes())
