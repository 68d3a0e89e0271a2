import { PillButton } from '@quorvel/ui/components/pill-button.tsx'
import type { ReactElement, ReactNode } from 'react'
import { ProjectPicker } from '../../projects/components/project-picker.tsx'
import { DueDatePicker } from '../pickers/issue-date-pickers.tsx'
import { PriorityPicker } from '../pickers/priority-picker.tsx'
import type { CreateField } from './issue-create-settings-store.ts'
import type { CreateFields } from './use-create-fields.ts'

export const hasFieldValue = (fields: CreateFields): Record<CreateField, boolean> => ({
  status: fields.status !== 'todo',
  priority: fields.priority !== 'none',
  assignee: fields.assignee !== null,
  labels: fields.labelIds.length > 0,
  project: fields.projectId !== null,
  due_date: Boolean(fields.dueDate),
  start_date: Boolean(fields.startDate),
})

interface OpenState {
  open: boolean
  onOpenChange: (isOpen: boolean) => void
}

/** The props of a field's picker. Without `openState`, the picker opens and closes by itself. */
export const fieldPill = (
  tooltip: string,
  openState?: OpenState,
): { align: 'start'; triggerRender: ReactElement; tooltip: string } & Partial<OpenState> => ({
  align: 'start',
  triggerRender: <PillButton />,
  tooltip,
  ...openState,
})

/** The pickers of the fields that an issue has whether a person or an agent creates it. */
export const commonPickers = (
  { priority, projectId, dueDate }: CreateFields,
  setFields: (change: Partial<CreateFields>) => void,
  pill: (field: CreateField) => ReturnType<typeof fieldPill>,
): Record<'priority' | 'project' | 'due_date', () => ReactNode> => ({
  priority: () => <PriorityPicker {...pill('priority')} priority={priority} onUpdate={setFields} />,
  project: () => (
    <ProjectPicker
      {...pill('project')}
      projectId={projectId}
      onUpdate={({ project_id: next }) => setFields({ projectId: next })}
    />
  ),
  due_date: () => (
    <DueDatePicker
      {...pill('due_date')}
      dueDate={dueDate}
      onUpdate={({ due_date: next }) => setFields({ dueDate: next })}
    />
  ),
})
