import type { Project, ProjectStatus } from '../types/project.ts'
import { createDraftStore } from './create-draft-store.ts'

export interface ProjectDraft {
  title: string
  description: string
  status: ProjectStatus
  priority: string
  leadType: Project['lead_type']
  leadId: Project['lead_id']
  icon: string
  startDate?: string
  dueDate?: string
  visibility?: 'workspace' | 'private'
  memberIds?: string[]
}

/** The unfinished form for a new project. */
export const useProjectDraftStore = createDraftStore<ProjectDraft>({
  storageKey: 'quorvel_project_draft',
  emptyData: {
    title: '',
    description: '',
    status: 'planned',
    priority: 'none',
    leadType: null,
    leadId: null,
    icon: '',
  },
  hasMeaningful: ({ title, description }) => title.trim() !== '' || description.trim() !== '',
})
