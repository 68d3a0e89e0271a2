/*
 * Reads the status list. The cache holds the whole response, including `total`, while components
 * receive only the array.
 */
import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import type { IssueStatus } from '../types/issue.ts'
import { issueStatusKeys } from './keys.ts'

export interface IssueStatusList {
  statuses: IssueStatus[]
  total: number
}

/**
 * Defined once, so its identity is stable and TanStack Query needn't run it again on each render.
 */
const statusesOf = ({ statuses }: IssueStatusList) => statuses

/** All statuses of the workspace, including archived ones. */
export const issueStatusListOptions = (ws: string) =>
  queryOptions({
    queryKey: issueStatusKeys.list(ws),
    queryFn: (): Promise<IssueStatusList> => api.listIssueStatuses(),
    select: statusesOf,
    enabled: ws !== '',
  })
