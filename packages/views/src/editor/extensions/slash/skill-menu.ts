import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import type { QueryClient } from '@tanstack/react-query'
import type { Editor, Range } from '@tiptap/core'
import { PluginKey } from '@tiptap/pm/state'
import { createCaretMenu, type CaretMenu } from '../popup/create-caret-menu.ts'
import { insertChip } from '../popup/insert-chip.ts'
import { readWorkspacePeople } from '../popup/read-workspace-people.ts'
import { rankSkillMatches } from './skill-match.ts'
import { MAX_ITEMS, type SlashCommandItem } from './slash-command-item.ts'
import { SlashCommandList } from './slash-command-list.tsx'

/** Returns the skills of the chat's agent. */
export function buildItems(cache: QueryClient, query: string): SlashCommandItem[] {
  const people = readWorkspacePeople(cache)
  if (!people) return []
  const available = people.agents.filter(people.canStart)
  const selectedId = useChatStore.getState()?.selectedAgentId
  const agent = available.find(({ id }) => id === selectedId) ?? available[0]
  const skills = agent?.skills?.filter(({ enabled }) => enabled !== false) ?? []
  return rankSkillMatches(skills, query.toLowerCase())
    .slice(0, MAX_ITEMS)
    .map(({ id, name, description = '' }) => ({ id, label: name, description }))
}

export const insertSlashSkill = (editor: Editor, range: Range, id: string, label: string): void =>
  insertChip(editor, range, { type: 'slashCommand', id, label })

export const createSlashCommandSuggestion = (cache: QueryClient): CaretMenu =>
  createCaretMenu({
    char: '/',
    pluginKey: new PluginKey('slashCommandSuggestion'),
    items: (query) => buildItems(cache, query),
    command: ({ editor, range, props: { id, label } }) => insertSlashSkill(editor, range, id, label),
    component: SlashCommandList,
    getProps: ({ items, query, command }) => ({ items, query, command }),
  })
