import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import type { LabelledResource } from '../api/endpoints/labels.ts'
import type { WorkspaceLabel } from '../types/issue.ts'
import { labelKeys, type LabelCatalog } from './keys.ts'

export interface LabelList {
  labels: WorkspaceLabel[]
  total: number
}

/** The labels of one kind: issues and skills have separate ones. */
export const labelListOptions = (ws: string, catalog: LabelCatalog = 'issue') =>
  queryOptions({
    queryKey: labelKeys.list(ws, catalog),
    queryFn: async (): Promise<LabelList> => {
      const { labels } = await api.listLabels(catalog)
      return { labels, total: labels.length }
    },
    select: ({ labels }) => labels,
    enabled: ws !== '',
  })

export const issueLabelsOptions = (ws: string, issueId: string) =>
  queryOptions({
    queryKey: labelKeys.byIssue(ws, issueId),
    queryFn: () => api.listIssueLabels(issueId),
    select: ({ labels }) => labels,
    enabled: ws !== '' && issueId !== '',
  })

export const resourceLabelsOptions = (ws: string, type: LabelledResource, id: string) =>
  queryOptions({
    queryKey: labelKeys.byResource(ws, type, id),
    queryFn: () => api.listLabelsForResource(type, id),
    select: ({ labels }) => labels,
    enabled: ws !== '' && id !== '',
  })
