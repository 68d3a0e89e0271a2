import type { Editor, Range } from '@tiptap/core'
import { closeHistory } from '@tiptap/pm/history'
import { Node, Slice } from '@tiptap/pm/model'
import { PluginKey } from '@tiptap/pm/state'
import { parseMarkdownChunked } from '../../schema/parse-markdown-chunked.ts'
import { createCaretMenu, type CaretMenu } from '../popup/create-caret-menu.ts'
import type { QuickActionEntry, QuickActionSource, SkillEntry } from './quick-action-menu.ts'
import { insertSlashSkill } from './skill-menu.ts'
import { rankSkillMatches } from './skill-match.ts'
import { MAX_ITEMS, type SlashCommandItem } from './slash-command-item.ts'
import { SlashCommandList } from './slash-command-list.tsx'

export const SKILL_ITEM_PREFIX = 'skill:'
export const QUICK_ACTION_ITEM_PREFIX = 'quick-action:'

/** The commands that the server recognises at the start of a comment. */
export const BUILTIN_COMMANDS: SlashCommandItem[] = [{ id: 'note', label: 'note', descriptionKey: 'note' }]

export const isQuickActionItem = ({ id }: SlashCommandItem): boolean => id.startsWith(QUICK_ACTION_ITEM_PREFIX)
export const quickActionIdFromItem = ({ id }: SlashCommandItem): string => id.slice(QUICK_ACTION_ITEM_PREFIX.length)

/** Built-in commands come last and are never cut off. */
export function buildBuiltinCommandItems(
  typed: string,
  quickActions: readonly QuickActionEntry[],
  skills: readonly SkillEntry[],
): SlashCommandItem[] {
  const query = typed.toLowerCase()
  const begins = (name: string) => name.toLowerCase().startsWith(query)
  const commands = BUILTIN_COMMANDS.filter(({ label }) => begins(label))
  const actions = quickActions
    .filter(({ name }) => begins(name))
    .map(({ id, name, description }) => ({
      id: QUICK_ACTION_ITEM_PREFIX + id,
      label: name,
      ...(description && { description }),
    }))
  const skillItems = (query ? rankSkillMatches(skills, query) : []).map(({ id, name, description = '' }) => ({
    id: SKILL_ITEM_PREFIX + id,
    label: name,
    description,
  }))
  return [...[...actions, ...skillItems].slice(0, MAX_ITEMS - commands.length), ...commands]
}

/** Inserts the text of a quick action, so that the user can edit and send it. It is a single undo step. */
function insertQuickAction({ state, view }: Editor, { from, to }: Range, markdown: string): void {
  const { content } = Node.fromJSON(state.schema, parseMarkdownChunked(markdown))
  view.dispatch(closeHistory(state.tr).replaceRange(from, to, Slice.maxOpen(content)).scrollIntoView())
  view.focus()
}

function acceptCommand(menu: QuickActionSource, editor: Editor, range: Range, item: SlashCommandItem): void {
  if (isQuickActionItem(item)) {
    const content = menu.getQuickActionContent(quickActionIdFromItem(item))
    if (content) insertQuickAction(editor, range, content)
  } else if (item.id.startsWith(SKILL_ITEM_PREFIX)) {
    insertSlashSkill(editor, range, item.id.slice(SKILL_ITEM_PREFIX.length), item.label)
  } else {
    const { state, view } = editor
    view.dispatch(state.tr.insertText(`/${item.label} `, range.from, range.to).scrollIntoView())
    view.focus()
  }
}

/** The "/" menu of a comment. */
export function createBuiltinCommandSuggestion(menu: QuickActionSource): CaretMenu {
  const itemsFor = (editor: Editor, query: string) =>
    buildBuiltinCommandItems(query, menu.getQuickActions(), query ? menu.getSkills(editor) : [])
  return createCaretMenu({
    char: '/',
    pluginKey: new PluginKey('builtinCommandSuggestion'),
    items: (): SlashCommandItem[] => [],
    command: ({ editor, range, props }) => acceptCommand(menu, editor, range, props),
    component: SlashCommandList,
    // The host's actions and skills can finish loading while the menu is open.
    getProps: ({ editor, query, command }) => ({ items: itemsFor(editor, query), query, command, hideOnEmpty: true }),
    subscribe: menu.subscribeQuickActions,
  })
}
