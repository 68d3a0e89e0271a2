import type { ActorType } from './actor.ts'

export type ProjectStatus = 'planned' | 'in_progress' | 'paused' | 'completed' | 'cancelled'

export interface ProjectProgress {
  unit?: string
  scope: number
  completed: number
  started: number
  unstarted: number
  cancelled: number
  percent: number
}

export interface Project {
  id: string
  workspace_id: string
  title: string
  /** Markdown. Agents receive it as context. */
  description?: string | null
  /** A single emoji, or null. */
  icon?: string | null
  status: ProjectStatus
  priority?: string
  /** The project's lead. Either both fields are set or neither. For a member, `lead_id` is their `user_id`. */
  lead_type?: ActorType | null
  lead_id?: string | null
  visibility?: 'workspace' | 'private'
  /** The workflow of the project's issues. Null means the workspace's default workflow. */
  workflow_id?: string | null
  start_date?: string | null
  due_date?: string | null
  issue_count?: number
  /** The number of finished issues. It includes cancelled ones if `progress` is absent. */
  done_count?: number
  /** The progress of the project's issues. Older servers omit it. */
  progress?: ProjectProgress
  archived_at?: string | null
  archived_by_type?: ActorType | null
  archived_by_id?: string | null
  creator_type?: ActorType
  creator_id?: string
  created_at: string
  updated_at?: string
  search_updated_at?: string
}

/** A folder of projects. Each project is in one folder at most. */
export interface Folder {
  id: string
  name: string
}

/** Who can see a private project. Without a `manager_id`, the member who leads it manages access. */
export interface ProjectMembers {
  members: { user_id: string }[]
  total: number
  manager_id: string | null
}

/** A repository or folder in which a project's agents work. */
export interface ProjectResource {
  id: string
  workspace_id?: string
  project_id?: string
  /** "github_repo" or "local_directory". */
  resource_type: string
  resource_ref: ProjectResourceRef
  label?: string | null
}

export interface ProjectResourceRef {
  /** The repository's URL. Only set for "github_repo". */
  url?: string
  ref?: string
  /** The folder's path on the daemon's machine. Only set for "local_directory". */
  local_path?: string
  daemon_id?: string
  /** Whether agents work in the folder itself ("in_place") or in a separate Git worktree ("worktree"). */
  execution_mode?: string
  label?: string
}
