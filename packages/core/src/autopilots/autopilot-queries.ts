import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import type { Autopilot } from '../api/endpoints/autopilots.ts'
import { autopilotKeys } from './keys.ts'

const RUNNING_POLL_MS = 5000

export type AutopilotList = Awaited<ReturnType<typeof api.listAutopilots>>
export type AutopilotDetail = Awaited<ReturnType<typeof api.getAutopilot>>

/** Archived autopilots are part of the list: whoever shows it looks at `status`. */
export const autopilotListOptions = (ws: string) =>
  queryOptions({
    queryKey: autopilotKeys.list(ws),
    queryFn: () => api.listAutopilots(),
    enabled: ws !== '',
    select: ({ autopilots }) => autopilots,
  })

export const autopilotDetailOptions = (ws: string, id: string) =>
  queryOptions({
    queryKey: autopilotKeys.detail(ws, id),
    queryFn: () => api.getAutopilot(id),
    enabled: ws !== '' && id !== '',
  })

/** The newest first. */
export const autopilotRunsOptions = (ws: string, id: string) =>
  queryOptions({
    queryKey: autopilotKeys.runs(ws, id),
    queryFn: () => api.listAutopilotRuns(id),
    enabled: ws !== '' && id !== '',
    // The end of a run without an issue causes no event of its own.
    refetchInterval: ({ state }) => (state.data?.some(({ status }) => status === 'running') ? RUNNING_POLL_MS : false),
  })

export const autopilotRunOptions = (ws: string, id: string, runId: string) =>
  queryOptions({
    queryKey: autopilotKeys.run(ws, id, runId),
    queryFn: () => api.getAutopilotRun(id, runId),
    enabled: ws !== '' && id !== '' && runId !== '',
  })

type AccessFlags = Partial<Pick<Autopilot, 'can_write' | 'can_manage_access'>>

/** Servers that send no access rights leave everybody theirs. */
export const canWriteAutopilot = ({ can_write }: AccessFlags): boolean => can_write ?? true
export const canManageAutopilotAccess = (autopilot: AccessFlags): boolean =>
  autopilot.can_manage_access ?? canWriteAutopilot(autopilot)
