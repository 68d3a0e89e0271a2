import type { CronPreview } from '@quorvel/core/api/endpoints/autopilots.ts'
import { cronPreviewOptions } from '@quorvel/core/autopilots/autopilot-queries.ts'
import { extractTimezonePrefix, toCron, type ScheduleConfig } from '@quorvel/core/schedules/schedule-config.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useCallback, useState } from 'react'

/** A response that could not be read says nothing about the schedule: saving it will tell. */
export const isRefused = (preview: CronPreview | undefined): boolean =>
  preview !== undefined && !preview.valid && preview.error !== 'unreadable'

/** What a trigger stores. A zone typed into the expression wins over the chosen one, as it does on the server. */
export function scheduleFields(config: ScheduleConfig): { cron_expression: string; timezone?: string } {
  const cron_expression = toCron(config)
  const timezone = extractTimezonePrefix(cron_expression)?.timezone ?? config.timezone
  return { cron_expression, ...(timezone && { timezone }) }
}

export interface ScheduleSubmitGate {
  /** False once the present schedule was refused. */
  scheduleValid: boolean
  onValidityChange: (isValid: boolean) => void
  /** Asks the server. False: don't save, the editor shows why. */
  ensureAccepted: (config: ScheduleConfig) => Promise<boolean>
  /** For each change of the schedule. */
  clearRejection: () => void
}

/** Keeps dialogs from saving a schedule that the server can't read. */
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
