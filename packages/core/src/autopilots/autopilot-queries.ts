import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import type { Autopilot } from '../api/endpoints/autopilots.ts'
import { autopilotKeys } from './keys.ts'

const RUNNING_POLL_MS = 5000

export type AutopilotList = Awaited<ReturnType<typeof api.listAutopilots>>
export type AutopilotDetail = Awaited<ReturnType<typeof api.getAutopilot>>

/** All autopilots of a workspace, including archived ones. Callers filter by `status`. */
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

/** An autopilot's runs, newest first. */
export const autopilotRunsOptions = (ws: string, id: string) =>
  queryOptions({
    queryKey: autopilotKeys.runs(ws, id),
    queryFn: () => api.listAutopilotRuns(id),
    enabled: ws !== '' && id !== '',
    // Polls, because no event is sent when a run without an issue ends.
    refetchInterval: ({ state }) => (state.data?.some(({ status }) => status === 'running') ? RUNNING_POLL_MS : false),
  })

export const autopilotRunOptions = (ws: string, id: string, runId: string) =>
  queryOptions({
    queryKey: autopilotKeys.run(ws, id, runId),
    queryFn: () => api.getAutopilotRun(id, runId),
    enabled: ws !== '' && id !== '' && runId !== '',
  })

/** The requests that an autopilot's webhook received. Pass `enabled: false` if it has no webhook. */
export const autopilotDeliveriesOptions = (ws: string, id: string, enabled: boolean) =>
  queryOptions({
    queryKey: autopilotKeys.deliveries(ws, id),
    queryFn: async () => (await api.listAutopilotDeliveries(id)).deliveries,
    enabled: enabled && ws !== '' && id !== '',
  })

/** One request to a webhook, with the bodies of the request and the response. */
export const autopilotDeliveryOptions = (ws: string, id: string, deliveryId: string, enabled: boolean) =>
  queryOptions({
    queryKey: autopilotKeys.delivery(ws, id, deliveryId),
    queryFn: () => api.getAutopilotDelivery(id, deliveryId),
    enabled: enabled && ws !== '',
  })

/** Refetches while a schedule is visible, because its next runs change with time. */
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

/** Older servers don't send access rights. Everybody can then edit. */
export const canWriteAutopilot = ({ can_write }: AccessFlags): boolean => can_write ?? true
export const canManageAutopilotAccess = (autopilot: AccessFlags): boolean =>
  autopilot.can_manage_access ?? canWriteAutopilot(autopilot)

/** Whether its last run failed. */
export const isAutopilotFailing = ({ last_run_status }: Pick<Autopilot, 'last_run_status'>): boolean =>
  last_run_status === 'failed'
