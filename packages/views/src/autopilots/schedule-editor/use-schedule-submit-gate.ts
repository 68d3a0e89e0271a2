import type { CronPreview } from '@quorvel/core/api/endpoints/autopilots.ts'
import { cronPreviewOptions } from '@quorvel/core/autopilots/autopilot-queries.ts'
import { extractTimezonePrefix, toCron, type ScheduleConfig } from '@quorvel/core/schedules/schedule-config.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useCallback, useState } from 'react'

/** Whether the server has rejected the schedule. If its response was invalid, this is unknown, and saving is allowed. */
export const isRefused = (preview: CronPreview | undefined): boolean =>
  preview !== undefined && !preview.valid && preview.error !== 'unreadable'

/**
 * Returns the fields that a trigger stores. A time zone in the expression takes precedence over the selected one,
 * like on the server.
 */
export function scheduleFields(config: ScheduleConfig): { cron_expression: string; timezone?: string } {
  const cron_expression = toCron(config)
  const timezone = extractTimezonePrefix(cron_expression)?.timezone ?? config.timezone
  return { cron_expression, ...(timezone && { timezone }) }
}

export interface ScheduleSubmitGate {
  /** False if the current schedule was rejected. */
  scheduleValid: boolean
  onValidityChange: (isValid: boolean) => void
  /** Validates the schedule on the server. If it resolves with false, don't save; the editor shows the error. */
  ensureAccepted: (config: ScheduleConfig) => Promise<boolean>
  /** Must be called on each change of the schedule. */
  clearRejection: () => void
}

/** Prevents dialogs from saving a schedule that the server rejects. */
export function useScheduleSubmitGate(ws: string): ScheduleSubmitGate {
  const client = useQueryClient()
  const [isValid, setValid] = useState(true)
  const [isRejected, setRejected] = useState(false)
  const ensureAccepted = useCallback(
    async (config: ScheduleConfig) => {
      const { cron_expression, timezone = '' } = scheduleFields(config)
      if (cron_expression.trim() === '') return false
      try {
        const refused = isRefused(await client.fetchQuery(cronPreviewOptions(ws, cron_expression, timezone)))
        setRejected(refused)
        return !refused
      } catch {
        return true
      }
    },
    [client, ws],
  )
  return {
    scheduleValid: isValid && !isRejected,
    onValidityChange: setValid,
    ensureAccepted,
    clearRejection: useCallback(() => setRejected(false), []),
  }
}
