/*
 * Defines the kinds of blocks that the menu knows, with their icons, shortcuts and search terms,
 * and filters them by what was typed. The types are derived from the list of convertible kinds, so
 * a kind added there must also get an entry in each full record keyed by `TextBlockKind`.
 */
import { matchesName } from '@quorvel/core/lib/pinyin.ts'
import {
  Code,
  Heading1,
  Heading2,
  Heading3,
  Image,
  List,
  ListOrdered,
  ListTodo,
  Minus,
  Paperclip,
  Quote,
  Table,
  Type,
  Workflow,
  type LucideIcon,
} from 'lucide-react'

/** The types to which a text block can be converted. */
export const TEXT_BLOCK_KINDS = [
  'paragraph',
  'heading1',
  'heading2',
  'heading3',
  'bulletList',
  'orderedList',
  'taskList',
  'blockquote',
  'codeBlock',
] as const
export type TextBlockKind = (typeof TEXT_BLOCK_KINDS)[number]
/**
 * The five additional kinds can be inserted, but an existing block can't be turned into them.
 */
export type BlockKind = TextBlockKind | 'mermaid' | 'table' | 'divider' | 'image' | 'file'

export interface BlockMenuItem {
  kind: BlockKind
  icon: LucideIcon
  /** The text that creates the same block when it is typed. */
  shortcut?: string
  /** Additional search terms in lower case. */
  keywords: string[]
  /**
   * Marks entries that make sense only where files can be uploaded. The filter below ignores it,
   * so the caller has to leave them out of `items`.
   */
  needsUpload?: boolean
}

/** In menu order. */
export const BLOCK_MENU_ITEMS: BlockMenuItem[] = [
  { kind: 'paragraph', icon: Type, keywords: ['text', 'paragraph', '正文', '文本'] },
  { kind: 'heading1', icon: Heading1, shortcut: '#', keywords: ['h1', 'heading', 'title', '标题'] },
  { kind: 'heading2', icon: Heading2, shortcut: '##', keywords: ['h2', 'heading', '标题'] },
  { kind: 'heading3', icon: Heading3, shortcut: '###', keywords: ['h3', 'heading', '标题'] },
  { kind: 'bulletList', icon: List, shortcut: '-', keywords: ['bullet', 'list', 'ul', '列表'] },
  { kind: 'orderedList', icon: ListOrdered, shortcut: '1.', keywords: ['numbered', 'ordered', 'list', 'ol', '列表'] },
  {
    kind: 'taskList',
    icon: ListTodo,
    shortcut: '[ ]',
    keywords: ['todo', 'task', 'checkbox', 'checklist', '待办'],
  },
  { kind: 'blockquote', icon: Quote, shortcut: '>', keywords: ['quote', 'blockquote', '引用'] },
  { kind: 'codeBlock', icon: Code, shortcut: '```', keywords: ['code', '代码'] },
  { kind: 'mermaid', icon: Workflow, keywords: ['mermaid', 'diagram', 'flowchart', 'chart', '图表', '流程图'] },
  { kind: 'table', icon: Table, keywords: ['table', 'grid', '表格'] },
  { kind: 'divider', icon: Minus, shortcut: '---', keywords: ['divider', 'hr', 'separator', 'line', '分割线'] },
  { kind: 'image', icon: Image, keywords: ['image', 'picture', 'photo', 'img', '图片'], needsUpload: true },
  { kind: 'file', icon: Paperclip, keywords: ['file', 'attachment', 'upload', '文件', '附件'], needsUpload: true },
]

/**
 * Keeps the order of `items`, so the first match in menu order comes first, not the best one.
 */
export function filterBlockMenuItems(
  items: readonly BlockMenuItem[],
  typed: string,
  labelOf: (kind: BlockKind) => string,
): BlockMenuItem[] {
  const query = typed.trim().toLowerCase()
  // An empty query keeps every item that has a keyword, because each string starts with the empty
  // string. "Check" becomes "check" and finds the task list by "checkbox". Keywords aren't lowered
  // here, so one with a capital letter could never match.
  return items.filter(({ kind, keywords }) => {
    const label = labelOf(kind)
    return matchesName(label, query) || keywords.some((keyword) => keyword.startsWith(query))
  })
}
