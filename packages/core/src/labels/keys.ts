import type { LabelledResource } from '../api/endpoints/labels.ts'
import type { WorkspaceLabel } from '../types/issue.ts'

export type LabelCatalog = NonNullable<WorkspaceLabel['resource_type']>

export const labelKeys = {
  all: (ws: string) => ['labels', ws] as const,
  list: (ws: string, catalog: LabelCatalog = 'issue') => ['labels', ws, 'list', catalog] as const,
  byIssue: (ws: string, issueId: string) => ['labels', ws, 'by-issue', issueId] as const,
  byResource: (ws: string, type: LabelledResource, id: string) => ['labels', ws, 'by-resource', type, id] as const,
}
