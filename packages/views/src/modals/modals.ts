import { lazyDialog } from '@quorvel/ui/lib/lazy-dialog.ts'
import type { ComponentType } from 'react'
import { CreateIssueDialog } from '../issues/dialogs/create-issue.tsx'
import type { ModalProps } from './modal-props.ts'

export interface ModalEntry {
  Modal: ComponentType<ModalProps>
  /** Props that are always passed, for dialogs that share a component. */
  fixed?: Record<string, unknown>
  /** Set if the dialog takes no data. Data passed on opening is then ignored. */
  withoutData?: true
}

type Load = () => Promise<{ default: ComponentType<ModalProps> }>
const dialog = (load: Load, more?: Omit<ModalEntry, 'Modal'>): ModalEntry => ({ Modal: lazyDialog(load), ...more })

const addBlocker = () => import('../issues/dialogs/pick-issue/add-blocker-issue.tsx')

/** All dialogs that can be opened from anywhere, one line each. */
export const modals = {
  // Not loaded on first use, because people start to type as soon as they see the window.
  'create-issue': { Modal: CreateIssueDialog, fixed: { initialMode: 'manual' } },
  'quick-create-issue': { Modal: CreateIssueDialog, fixed: { initialMode: 'agent' } },
  'create-project': dialog(() => import('../projects/dialogs/create-project.tsx')),
  'create-squad': dialog(() => import('../squads/dialogs/create-squad.tsx'), { withoutData: true }),
  feedback: dialog(() => import('../frame/dialogs/feedback.tsx')),
  'keyboard-shortcuts': dialog(() => import('../frame/dialogs/keyboard-shortcuts.tsx'), { withoutData: true }),
  'issue-set-parent': dialog(() => import('../issues/dialogs/pick-issue/set-parent-issue.tsx')),
  'issue-mark-duplicate': dialog(() => import('../issues/dialogs/pick-issue/mark-duplicate-issue.tsx')),
  'issue-add-child': dialog(() => import('../issues/dialogs/pick-issue/add-child-issue.tsx')),
  'issue-add-blocker': dialog(addBlocker, { fixed: { direction: 'blocked_by' } }),
  'issue-add-blocking': dialog(addBlocker, { fixed: { direction: 'blocking' } }),
  'project-add-issue': dialog(() => import('../issues/dialogs/pick-issue/add-project-issue.tsx')),
  'project-rename': dialog(() => import('../projects/dialogs/rename-project.tsx')),
  'issue-rename': dialog(() => import('../issues/dialogs/rename-issue.tsx')),
  'issue-delete-confirm': dialog(() => import('../issues/dialogs/delete-issue-confirm.tsx')),
  'issue-run-confirm': dialog(() => import('../issues/dialogs/run-confirm.tsx')),
  'plugin-surface': dialog(() => import('../plugins/issues/plugin-modal-surface.tsx')),
  'issue-workflow-handoff': dialog(() => import('../issues/dialogs/workflow-handoff.tsx')),
} satisfies Record<string, ModalEntry>

export type ModalId = keyof typeof modals

/** These keep their own state, and can be shown at the same time as one of the dialogs above. */
export { RefusedIssues } from '../issues/create/refused-issues.tsx'
export { ProjectFoldersHost } from '../projects/folders-extension.ts'
