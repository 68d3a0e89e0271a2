import type { ActorType } from './actor.ts'

export type ProjectStatus = 'planned' | 'in_progress' | 'paused' | 'completed' | 'cancelled'

export interface Project {
  id: string
  workspace_id: string
  title: string
  description?: string | null
  icon?: string | null
  status: ProjectStatus
  priority?: string
  lead_type?: ActorType | null
  lead_id?: string | null
  visibility?: 'workspace' | 'private'
  workflow_id?: string | null
  start_date?: string | null
  due_date?: string | null
  issue_count?: number
  done_count?: number
  archived_at?: string | null
  created_at: string
  updated_at?: string
}
