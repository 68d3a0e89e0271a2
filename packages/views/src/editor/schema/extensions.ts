import type { AnyExtension, Extensions } from '@tiptap/core'
import { ListKeymap, TaskList } from '@tiptap/extension-list'
import { StarterKit, type StarterKitOptions } from '@tiptap/starter-kit'
import { CodeBlockSchema } from './code-block.ts'
import { FileCardSchema } from './file-card.ts'
import { ImageSchema } from './image.ts'
import { PatchedListItem, PatchedOrderedList, PatchedTaskItem } from './lists.ts'
import {
  BoldExtension,
  CodeMark,
  HighlightExtension,
  ItalicExtension,
  LinkExtension,
  StrikeExtension,
} from './marks.ts'
import { BlockMathSchema, InlineMathSchema } from './math.ts'
import { MentionSchema } from './mention.ts'
import { SlashCommandSchema } from './slash-command.ts'
import { TableCellSchema, TableHeaderSchema, TableRowSchema, TableSchema } from './table.ts'

/** Disabled extensions are replaced below. Underline is missing because Markdown doesn't have it. */
export const STARTER_KIT_OPTIONS: Partial<StarterKitOptions> = {
  heading: { levels: [1, 2, 3, 4, 5, 6] },
  bold: false,
  code: false,
  codeBlock: false,
  italic: false,
  link: false,
  listItem: false,
  listKeymap: false,
  orderedList: false,
  strike: false,
  underline: false,
}

const pieces = {
  starterKit: StarterKit.configure({ ...STARTER_KIT_OPTIONS, undoRedo: false }),
  listKeymap: ListKeymap,
  bold: BoldExtension,
  italic: ItalicExtension,
  strike: StrikeExtension,
  code: CodeMark,
  listItem: PatchedListItem,
  orderedList: PatchedOrderedList,
  taskList: TaskList,
  taskItem: PatchedTaskItem,
  codeBlock: CodeBlockSchema,
  link: LinkExtension,
  image: ImageSchema,
  table: TableSchema,
  tableRow: TableRowSchema,
  tableHeader: TableHeaderSchema,
  tableCell: TableCellSchema,
  blockMath: BlockMathSchema,
  inlineMath: InlineMathSchema,
  highlight: HighlightExtension,
  fileCard: FileCardSchema,
  mention: MentionSchema,
  slashCommand: SlashCommandSchema,
}

/** Versions of these extensions with node views, menus and shortcuts. They must not add nodes, marks or attributes. */
export type SchemaViews = Partial<Record<keyof typeof pieces, AnyExtension>>

/**
 * All nodes and marks that a text can contain. The editor, shared documents and the collaboration server must use
 * the same schema.
 */
export function createMarkdownSchemaExtensions(views: SchemaViews = {}): Extensions {
  return Object.values({ ...pieces, ...views })
}
