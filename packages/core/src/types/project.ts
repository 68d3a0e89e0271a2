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
  /** Markdown. Agents are given it as the project's context. */
  description?: string | null
  /** One emoji, or nothing. */
  icon?: string | null
  status: ProjectStatus
  priority?: string
  /** Both or neither are set. A member is named by its `user_id`. */
  lead_type?: ActorType | null
  lead_id?: string | null
  visibility?: 'workspace' | 'private'
  /** Nothing for the workspace's default workflow. */
  workflow_id?: string | null
  start_date?: string | null
  due_date?: string | null
  issue_count?: number
  /** Without `progress` this counts cancelled issues too. */
  done_count?: number
  /** Older servers send none. */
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

/** Holds projects, each of which is in one folder at most. */
export interface Folder {
  id: string
  name: string
}

/** Who may see a private project. Without a `manager_id`, a member who leads it decides. */
export interface ProjectMembers {
  members: { user_id: string }[]
  total: number
  manager_id: string | null
}

/** A repository or a folder that a project's agents work in. */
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
  /** Of a repository. */
  url?: string
  ref?: string
  /** Of a folder on the machine of one daemon. */
  local_path?: string
  daemon_id?: string
  /** "in_place" or "worktree". */
  execution_mode?: string
  label?: string
}
