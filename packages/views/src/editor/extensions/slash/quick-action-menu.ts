import type { Editor } from '@tiptap/core'

export interface QuickActionEntry {
  id: string
  name: string
  description?: string
}

export interface SkillEntry {
  id: string
  name: string
  description?: string
  enabled?: boolean
}

/** Where the "/" menu of a comment takes its rows from. */
export interface QuickActionMenu {
  getQuickActions: () => QuickActionEntry[]
  getSkills: (editor: Editor) => SkillEntry[]
  /** The Markdown to insert, or "" when there is nothing to insert. */
  getQuickActionContent: (id: string) => string
}

/** The same for the whole life of an editor; reads the host's latest menu. */
export interface QuickActionSource extends QuickActionMenu {
  subscribeQuickActions: (refresh: () => void) => () => void
}

export type SlashCommandMode = 'skill' | 'blocks' | 'command'
