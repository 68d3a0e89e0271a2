import { isRecord, recordOf } from '@quorvel/core/lib/is-record.ts'
import { captureEvent } from '@quorvel/core/analytics/analytics.ts'
import type { DesktopAPI, FreezeBreadcrumb } from '@quorvel/core/desktop/bridge.ts'
import { useIsPainted } from '@quorvel/core/lib/use-is-painted.ts'
import { useEffect } from 'react'

/** Gives the event time to be sent over a slow connection before the record is deleted. */
export const FREEZE_ACK_GRACE_MS = 10_000

const pick = (source: unknown, key: string, type: 'string' | 'number') => {
  const value = isRecord(source) ? source[key] : undefined
  return typeof value === type ? value : undefined
}

/** Only these fields are sent. Everything else in the record stays on this machine. */
export function buildFreezeEventProps({ kind, ts, version, context }: FreezeBreadcrumb): Record<string, unknown> {
  const { desktopRoute, details } = recordOf(context)
  const properties = {
    source: kind === 'render-process-gone' ? kind : 'main-unresponsive',
    breadcrumb_ts: ts,
    crashed_version: version,
    path: pick(desktopRoute, 'path', 'string'),
    surface: pick(desktopRoute, 'surface', 'string'),
    crash_reason: pick(details, 'reason', 'string'),
    crash_exit_code: pick(details, 'exitCode', 'number'),
  }
  return Object.fromEntries(Object.entries(properties).filter(([, value]) => value !== undefined))
}

/** Reports the crash or hang that the main process has recorded, and deletes the record after the report was sent. */
export function flushFreezeBreadcrumb(
  desktop: Pick<DesktopAPI, 'getLastFreeze' | 'ackFreeze'>,
  capture: typeof captureEvent,
  graceMs = FREEZE_ACK_GRACE_MS,
): () => void {
  const note = desktop.getLastFreeze()
  if (!note) return () => {}
  let timer: ReturnType<typeof setTimeout> | undefined
  let isOver = false
  capture(note.kind === 'render-process-gone' ? 'client_crash' : 'client_unresponsive', buildFreezeEventProps(note), {
    sendInstantly: true,
    onCaptured() {
      if (!isOver) timer = setTimeout(() => desktop.ackFreeze(note.ts), graceMs)
    },
  })
  return () => {
    isOver = true
    clearTimeout(timer)
  }
}

/** Runs `flushFreezeBreadcrumb` once. Waits for the first frame, because reading the record blocks the page. */
export function FreezeReporter(): null {
  const isPainted = useIsPainted()
  useEffect(() => {
    const { desktopAPI } = window
    return isPainted && desktopAPI ? flushFreezeBreadcrumb(desktopAPI, captureEvent) : undefined
  }, [isPainted])
  return null
}
