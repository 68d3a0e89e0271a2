import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import type { ComponentType } from 'react'
import type { ModalProps } from './modal-props.ts'

interface ModalEntry {
  Modal: ComponentType<ModalProps>
  /** What two dialogs that share a component differ in. */
  fixed?: Record<string, unknown>
  /** Takes nothing, whatever it is opened with. */
  withoutData?: true
}

type Load = () => Promise<{ default: ComponentType<ModalProps> }>
const dialog = (load: Load, more?: Omit<ModalEntry, 'Modal'>): ModalEntry => ({ Modal: lazyComponent(load), ...more })

const createIssue = () => import('./create-issue.tsx')
const addBlocker = () => import('./pick-issue/add-blocker-issue.tsx')

/** Every dialog that can be opened from anywhere, one line each. */
export const modals = {
  'create-issue': dialog(createIssue, { fixed: { initialMode: 'manual' } }),
  'quick-create-issue': dialog(createIssue, { fixed: { initialMode: 'agent' } }),
  'create-project': dialog(() => import('./create-project.tsx')),
  'create-squad': dialog(() => import('./create-squad.tsx'), { withoutData: true }),
  feedback: dialog(() => import('./feedback.tsx')),
  'keyboard-shortcuts': dialog(() => import('./keyboard-shortcuts.tsx'), { withoutData: true }),
  'issue-set-parent': dialog(() => import('./pick-issue/set-parent-issue.tsx')),
  'issue-mark-duplicate': dialog(() => import('./pick-issue/mark-duplicate-issue.tsx')),
  'issue-add-child': dialog(() => import('./pick-issue/add-child-issue.tsx')),
  'issue-add-blocker': dialog(addBlocker, { fixed: { direction: 'blocked_by' } }),
  'issue-add-blocking': dialog(addBlocker, { fixed: { direction: 'blocking' } }),
  'project-add-issue': dialog(() => import('./pick-issue/add-project-issue.tsx')),
  'project-rename': dialog(() => import('./rename/rename-project.tsx')),
  'issue-rename': dialog(() => import('./rename/rename-issue.tsx')),
  'issue-delete-confirm': dialog(() => import('./delete-issue-confirm.tsx')),
  'issue-run-confirm': dialog(() => import('./run-confirm.tsx')),
  'issue-workflow-handoff': dialog(() => import('./workflow-handoff.tsx')),
} satisfies Record<string, ModalEntry>

export type ModalId = keyof typeof modals
