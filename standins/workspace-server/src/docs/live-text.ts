import type { Call } from '../engine/call.ts'
import type { Store } from '../engine/store.ts'
import { issues } from '../issues/issue.ts'
import { docs } from './docs.ts'

/** A text that can be edited live: a document, or the description of an issue. */
export interface LiveText {
  /** The name that clients join with. */
  name: string
  workspaceId: string
  /** The project of the issue, if any. */
  projectId?: string | null
  content: string
}

const issuePrefix = 'issue:'
export const issueTextName = (issueId: string): string => issuePrefix + issueId
export const issueOfText = (name: string): string | undefined =>
  name.startsWith(issuePrefix) ? name.slice(issuePrefix.length) : undefined

export function findLiveText(store: Store, name: string): LiveText | undefined {
  const issueId = issueOfText(name)
  if (issueId === undefined) {
    const doc = docs.find(store, name)
    return doc && { name, workspaceId: doc.workspace_id, content: doc.content }
  }
  const issue = issues.find(store, issueId)
  return (
    issue && { name, workspaceId: issue.workspace_id, projectId: issue.project_id, content: issue.description ?? '' }
  )
}

/** Saves a live text. `by` is one of its editors. */
export type StoreLiveText = (by: Call, name: string, content: string) => void
