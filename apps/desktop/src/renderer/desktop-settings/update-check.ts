import type { UpdateDownloadState, UpdateFailureReason, UpdaterAPI } from '@quorvel/core/desktop/bridge.ts'
import { useEffect, useRef, useState } from 'react'

export type UpdateCheckState =
  | { status: 'idle' | 'checking' | 'up-to-date' }
  /** "available" means that an update was found and is being downloaded. */
  | { status: 'available' | 'downloaded'; latestVersion: string }
  | {
      status: 'error'
      reason: UpdateFailureReason
      /** True if the download failed, false if the check did. */
      downloading: boolean
    }

export function downloadCheckState(download: UpdateDownloadState): UpdateCheckState {
  if (download.status === 'downloading') return { status: 'available', latestVersion: download.version }
  if (download.status === 'downloaded') return { status: 'downloaded', latestVersion: download.version }
  if (download.status === 'error') return { status: 'error', reason: download.reason, downloading: true }
  return { status: 'idle' }
}

async function askForUpdate(updater: UpdaterAPI): Promise<UpdateCheckState> {
  try {
    const answer = await updater.checkForUpdates()
    if (!answer.ok) return { status: 'error', reason: answer.reason, downloading: false }
    const { available, latestVersion, downloadState } = answer
    // A finished download is an available update, even if this check found nothing newer.
    if (downloadState.status === 'downloaded' || (available && downloadState.status !== 'idle'))
      return downloadCheckState(downloadState)
    return available ? { status: 'available', latestVersion } : { status: 'up-to-date' }
  } catch {
    return { status: 'error', reason: 'unknown', downloading: false }
  }
}

/**
 * The state of the update check. Events from the updater are newer than the response to a check that started before
 * them.
 */
export function useUpdateCheck() {
  const [state, setState] = useState<UpdateCheckState>({ status: 'idle' })
  /** Increases with every event from the updater. */
  const downloadRevision = useRef(0)

  useEffect(() => {
    const { updater } = window
    let isSuperseded = false
    const unsubscribe = updater?.onDownloadState((download) => {
      isSuperseded = true
      if (download.status === 'idle') return
      downloadRevision.current += 1
      setState((shown) => {
        // Background downloads are retried automatically, so their failure is shown only if the user is waiting for
        // one.
        const isAwaited = shown.status === 'checking' || shown.status === 'available'
        return download.status === 'error' && !isAwaited ? shown : downloadCheckState(download)
      })
    })
    updater?.getDownloadState().then(
      (download) => {
        const isRunning = download.status === 'downloading' || download.status === 'downloaded'
        if (!isSuperseded && isRunning) setState(downloadCheckState(download))
      },
      () => {},
    )
    return () => {
      isSuperseded = true
      unsubscribe?.()
    }
  }, [])

  const check = async () => {
    if (!window.updater) return
    setState({ status: 'checking' })
    const revision = downloadRevision.current
    const answer = await askForUpdate(window.updater)
    if (downloadRevision.current === revision) setState(answer)
  }
  return { state, check }
}
