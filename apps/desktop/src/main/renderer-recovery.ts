import { recordOf } from '@quorvel/core/lib/is-record.ts'
import type { BrowserWindow } from 'electron'

/** Watches a window's page. A crash or hang is recorded on disk, and the user is asked whether to reload the page. */

export type RendererFailureKind = 'render-process-gone' | 'unresponsive' | 'preload-error'

export interface RendererRecoveryPayload {
  kind: RendererFailureKind
  context: Record<string, unknown>
}

/** The failures that are recorded on disk. A failure of the preload script is not. */
export type StoredFailure = RendererRecoveryPayload & { kind: Exclude<RendererFailureKind, 'preload-error'> }

export interface RendererRecoveryOptions {
  isDev: boolean
  showReloadPrompt: (payload: RendererRecoveryPayload) => Promise<'reload' | 'dismiss'>
  getDiagnosticContext?: () => Record<string, unknown>
  persistBreadcrumb?: (payload: StoredFailure) => void
  clearBreadcrumb?: () => void
  log?: (tag: string, ...values: unknown[]) => void
  unresponsivePromptDelayMs?: number
}

const recoverableReasons = ['crashed', 'oom', 'abnormal-exit', 'launch-failed', 'integrity-failure']

export function isRecoverableRendererExit(details: unknown): boolean {
  const { reason } = recordOf(details)
  return typeof reason === 'string' && recoverableReasons.includes(reason)
}

export function installRendererRecoveryHandlers(window: BrowserWindow, options: RendererRecoveryOptions): void {
  const { isDev, log = () => {}, unresponsivePromptDelayMs = 1500 } = options
  const page = window.webContents
  let hangTimer: NodeJS.Timeout | undefined
  let isHung = false
  let isEndingHungPage = false
  let isAsking = false

  function stopHangTimer() {
    clearTimeout(hangTimer)
    hangTimer = undefined
  }

  function reload() {
    if (window.isDestroyed()) return
    if (!isHung) {
      page.reload()
      return
    }
    // A hung process can't handle a reload, so it is killed first. Its record stays, because the hang never ended.
    isHung = false
    isEndingHungPage = true
    page.forcefullyCrashRenderer()
  }
  async function offer(payload: RendererRecoveryPayload) {
    // Repeated hangs must not open several prompts.
    if (isDev || isAsking) return
    isAsking = true
    try {
      if ((await options.showReloadPrompt(payload)) === 'reload') reload()
    } catch (error) {
      console.warn('[recovery] no reload prompt:', error)
    } finally {
      isAsking = false
    }
  }
  const context = (more: Record<string, unknown> = {}) => ({ ...readDiagnosticContext(options), ...more })

  page.on('render-process-gone', (_event, details) => {
    // The page no longer hangs. Otherwise a late timer would replace this crash's record and ask a second time, and the
    // "responsive" event of the next page would delete the record.
    stopHangTimer()
    isHung = false
    if (isDev) log('process-gone', JSON.stringify(details))
    if (isEndingHungPage) {
      isEndingHungPage = false
      // Electron is still cleaning up the old process during this event.
      setImmediate(() => !window.isDestroyed() && page.reload())
      return
    }
    if (!isRecoverableRendererExit(details)) return
    const payload: StoredFailure = { kind: 'render-process-gone', context: context({ details }) }
    options.persistBreadcrumb?.(payload)
    void offer(payload)
  })

  page.on('preload-error', (_event, path, error) => {
    if (isDev) log('preload-error', `path=${path} err=${formatError(error)}`)
    void offer({ kind: 'preload-error', context: context({ path, error: formatError(error) }) })
  })

  window.on('unresponsive', () => {
    if (isDev || hangTimer) return
    hangTimer = setTimeout(() => {
      hangTimer = undefined
      isHung = true
      const payload: StoredFailure = { kind: 'unresponsive', context: context() }
      options.persistBreadcrumb?.(payload)
      void offer(payload)
    }, unresponsivePromptDelayMs)
  })

  window.on('responsive', () => {
    stopHangTimer()
    // The page reports a hang that ended itself. The record would count it again, as one that never ended.
    if (isHung) options.clearBreadcrumb?.()
    isHung = false
  })

  window.on('closed', stopHangTimer)
}

export function readDiagnosticContext({
  getDiagnosticContext,
}: Pick<RendererRecoveryOptions, 'getDiagnosticContext'>): Record<string, unknown> {
  try {
    return getDiagnosticContext?.() ?? {}
  } catch {
    return {}
  }
}

export const formatError = (error: unknown): string =>
  error instanceof Error ? error.stack || error.message : String(error)
