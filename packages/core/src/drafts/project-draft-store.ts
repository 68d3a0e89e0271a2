import type { LocalDirectoryMode } from '../projects/project-resources.ts'
import type { Project, ProjectStatus } from '../types/project.ts'
import { createDraftStore } from './create-draft-store.ts'

/** The code of a new project: repositories, or a folder on this machine. Switching between them keeps both choices. */
export interface ProjectCode {
  source: 'repos' | 'local'
  urls: readonly string[]
  /**
   * The branch for each repository URL. Entries are kept when a repository is deselected, so that its branch is
   * restored with it.
   */
  branches: Readonly<Record<string, string>>
  folder?: { path: string; label: string; isGitRepo: boolean } | undefined
  /** Whether agents work in the folder itself or in a git worktree. */
  mode?: LocalDirectoryMode | undefined
}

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
  code?: ProjectCode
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
