import type { BrowserWindow } from 'electron'

/** Watches one window's page: a page that crashed or hangs is noted on disk, and the person is offered to reload it. */

export type RendererFailureKind = 'render-process-gone' | 'unresponsive' | 'preload-error'

export interface RendererRecoveryPayload {
  kind: RendererFailureKind
  context: Record<string, unknown>
}

/** A crash or a hang; a failure of the page bridge leaves no note. */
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
  const reason = typeof details === 'object' && details !== null && 'reason' in details ? details.reason : undefined
  return typeof reason === 'string' && recoverableReasons.includes(reason)
}

export function installRendererRecoveryHandlers(window: BrowserWindow, options: RendererRecoveryOptions): void {
  const { isDev, log = () => {}, unresponsivePromptDelayMs = 1500 } = options
  const page = window.webContents
  let hangTimer: NodeJS.Timeout | undefined
  let isHung = false
  let isEndingHungPage = false

  function stopHangTimer() {
    clearTimeout(hangTimer)
    hangTimer = undefined
  }

  // The person may close the window instead of answering, and a closed one can't ask again.
  const ask: RendererRecoveryOptions['showReloadPrompt'] = async (payload) =>
    window.isDestroyed() ? 'dismiss' : options.showReloadPrompt(payload)
  const offerReload = oneQuestionAtATime(ask, () => {
    if (window.isDestroyed()) return
    if (!isHung) {
      page.reload()
      return
    }
    // The process is stuck in its own work and would never get to a reload. The note of the hang stays: it never ended.
    isHung = false
    isEndingHungPage = true
    page.forcefullyCrashRenderer()
  })
  const offer = (payload: RendererRecoveryPayload) => {
    if (!isDev) offerReload(payload).catch((error: unknown) => console.warn('[recovery] no reload prompt:', error))
  }
  const context = (more: Record<string, unknown> = {}) => ({ ...readDiagnosticContext(options), ...more })

  page.on('render-process-gone', (_event, details) => {
    // A page that is gone hangs no more. A late timer would replace its note and ask a second time, and the next page answers
    // at once, which must not clear the note of this crash.
    stopHangTimer()
    isHung = false
    if (isDev) log('process-gone', JSON.stringify(details))
    if (isEndingHungPage) {
      isEndingHungPage = false
      // The shell is still clearing up after the old process here.
      setImmediate(() => !window.isDestroyed() && page.reload())
      return
    }
    if (!isRecoverableRendererExit(details)) return
    const payload: StoredFailure = { kind: 'render-process-gone', context: context({ details }) }
    options.persistBreadcrumb?.(payload)
    offer(payload)
  })

  page.on('preload-error', (_event, path, error) => {
    if (isDev) log('preload-error', `path=${path} err=${formatError(error)}`)
    offer({ kind: 'preload-error', context: context({ path, error: formatError(error) }) })
  })

  window.on('unresponsive', () => {
    if (isDev || hangTimer) return
    hangTimer = setTimeout(() => {
      hangTimer = undefined
      isHung = true
      const payload: StoredFailure = { kind: 'unresponsive', context: context() }
      options.persistBreadcrumb?.(payload)
      offer(payload)
    }, unresponsivePromptDelayMs)
  })

  window.on('responsive', () => {
    stopHangTimer()
    // The page itself reports a hang that ended; the note would count it twice, and as one that never did.
    if (isHung) options.clearBreadcrumb?.()
    isHung = false
  })

  window.on('closed', stopHangTimer)
}

/**
 * A page that hangs on and off must not pile up questions. A crash behind an open one is asked about next, unless the answer was
 * a reload, which mends it too.
 */
function oneQuestionAtATime(ask: RendererRecoveryOptions['showReloadPrompt'], reload: () => void) {
  let isOpen = false
  let next: RendererRecoveryPayload | undefined
  return async (payload: RendererRecoveryPayload) => {
    if (payload.kind !== 'unresponsive' || !isOpen) next = payload
    if (isOpen) return
    isOpen = true
    try {
      while (next) {
        const asked: RendererRecoveryPayload = next
        next = undefined
        if ((await ask(asked)) !== 'reload') continue
        next = undefined
        reload()
      }
    } finally {
      isOpen = false
    }
  }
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
