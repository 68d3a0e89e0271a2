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

/** Provides the rows for the "/" menu of a comment. */
export interface QuickActionMenu {
  getQuickActions: () => QuickActionEntry[]
  getSkills: (editor: Editor) => SkillEntry[]
  /** Returns the Markdown to insert, or "" if there is none. */
  getQuickActionContent: (id: string) => string
}

/** A stable object that reads the host's latest menu. */
export interface QuickActionSource extends QuickActionMenu {
  subscribeQuickActions: (refresh: () => void) => () => void
}

export type SlashCommandMode = 'skill' | 'blocks' | 'command'
