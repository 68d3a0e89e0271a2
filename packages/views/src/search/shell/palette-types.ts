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

/** The pages of the palette, with the objects that a selection applies to. */
export type PalettePage =
  | { type: IssueFieldPage; target: IssueTarget }
  | { type: 'issue-quick-action'; issue: Issue }
  | { type: 'theme' }
  | { type: 'project-status'; project: Project }
  | { type: 'agent-assign-issue'; agent: Agent }
  | { type: 'chat-project'; session: ChatSession; changeProject: (projectId?: string) => void }

export interface StackEntry {
  page: PalettePage
  /** The breadcrumb in front of the input. */
  crumbs: readonly string[]
}

export interface PaletteCommand {
  /** Identifies the command. Must be unique within its group. */
  id: string
  label: string
  icon: LucideIcon
  /** Additional search terms. */
  keywords: readonly string[]
  /** The palette page that the command opens. Without it, the command calls `run`. */
  page?: PalettePage
  /** The name of the affected object in the page's breadcrumb. */
  crumb?: string
  run?: () => void
  /** Shown as a suggestion before the user types anything. */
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

/** A dialog that a command opens after the palette has closed. */
export type HostDialog =
  | { type: 'cancel-run'; issueId: string; taskId: string; running: boolean }
  | { type: 'batch-delete'; issues: readonly Issue[]; clearSelection: () => void }
  | { type: 'new-autopilot' }

/** Removes the "…" from a command's label, so that it can be used as a title. It marks commands that need further input. */
export const stripEllipsis = (label: string): string => label.replace(/(?:…|\.{3})$/, '').trimEnd()
