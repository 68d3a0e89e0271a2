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

/** Without a webhook there is nothing to load. */
export const autopilotDeliveriesOptions = (ws: string, id: string, enabled: boolean) =>
  queryOptions({
    queryKey: autopilotKeys.deliveries(ws, id),
    queryFn: async () => (await api.listAutopilotDeliveries(id)).deliveries,
    enabled: enabled && ws !== '' && id !== '',
  })

/** Includes the received and the answered text. */
export const autopilotDeliveryOptions = (ws: string, id: string, deliveryId: string, enabled: boolean) =>
  queryOptions({
    queryKey: autopilotKeys.delivery(ws, id, deliveryId),
    queryFn: () => api.getAutopilotDelivery(id, deliveryId),
    enabled: enabled && ws !== '',
  })

/** The next starts move on while a schedule is being looked at. */
const PREVIEW_POLL_MS = 60_000

export const cronPreviewOptions = (ws: string, expr: string, tz: string) =>
  queryOptions({
    queryKey: autopilotKeys.cronPreview(ws, expr, tz),
    queryFn: () => api.cronPreview({ expr, tz }),
    enabled: ws !== '' && expr.trim() !== '',
    staleTime: 0,
    gcTime: 0,
    retry: false,
    refetchInterval: PREVIEW_POLL_MS,
  })

type AccessFlags = Partial<Pick<Autopilot, 'can_write' | 'can_manage_access'>>

/** Servers that send no access rights leave everybody theirs. */
export const canWriteAutopilot = ({ can_write }: AccessFlags): boolean => can_write ?? true
export const canManageAutopilotAccess = (autopilot: AccessFlags): boolean =>
  autopilot.can_manage_access ?? canWriteAutopilot(autopilot)

/** Its last run failed. */
export const isAutopilotFailing = ({ last_run_status }: Pick<Autopilot, 'last_run_status'>): boolean =>
  last_run_status === 'failed'
