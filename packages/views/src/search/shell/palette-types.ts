import type { ShortcutChord } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { ChatSession } from '@quorvel/core/types/chat.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import type { IssueTarget } from '../commands/issue-target.ts'

export type IssueFieldPage =
  | 'issue-status'
  | 'issue-assignee'
  | 'issue-priority'
  | 'issue-labels'
  | 'issue-due-date'
  | 'issue-project'
  | 'issue-parent'

/** A page of the palette, with what its choices are for. */
export type PalettePage =
  | { type: IssueFieldPage; target: IssueTarget }
  | { type: 'issue-quick-action'; issue: Issue }
  | { type: 'theme' }
  | { type: 'project-status'; project: Project }
  | { type: 'agent-assign-issue'; agent: Agent }
  | { type: 'chat-project'; session: ChatSession; changeProject: (projectId?: string) => void }

export interface StackEntry {
  page: PalettePage
  /** The breadcrumb before the input. */
  crumbs: readonly string[]
}

export interface PaletteCommand {
  /** Unique within its group. */
  id: string
  label: string
  icon: LucideIcon
  /** Other words that find the command. */
  keywords: readonly string[]
  /** The page that the command opens. Without one it runs `run`. */
  page?: PalettePage
  /** Names what the page is about, in its breadcrumb. */
  crumb?: string
  run?: () => void
  /** Offered before anything is typed. */
  primary?: boolean
  destructive?: boolean
  hint?: string
  shortcut?: ShortcutChord | null
  trailing?: ReactNode
}

export interface PaletteCommandGroup {
  id: string
  heading: ReactNode
  commands: readonly PaletteCommand[]
}

/** A dialog that a command opens once the palette has closed. */
export type HostDialog =
  | { type: 'cancel-run'; issueId: string; taskId: string; running: boolean }
  | { type: 'batch-delete'; issues: readonly Issue[]; clearSelection: () => void }
  | { type: 'new-autopilot' }

/** What a command asks before anything happens ends in "…"; a title of the same act doesn't. */
export const stripEllipsis = (label: string): string => label.replace(/(?:…|\.{3})$/, '').trimEnd()
