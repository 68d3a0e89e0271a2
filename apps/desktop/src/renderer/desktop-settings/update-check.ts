import type { UpdateDownloadState, UpdateFailureReason, UpdaterAPI } from '@quorvel/core/desktop/bridge.ts'
import { useEffect, useRef, useState } from 'react'

export type UpdateCheckState =
  | { status: 'idle' | 'checking' | 'up-to-date' }
  /** "available": found, and on its way. */
  | { status: 'available' | 'downloaded'; latestVersion: string }
  | {
      status: 'error'
      reason: UpdateFailureReason
      /** The download failed, not the check. */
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
    // A download that is finished already counts, also when this check found nothing newer.
    if (downloadState.status === 'downloaded' || (available && downloadState.status !== 'idle'))
      return downloadCheckState(downloadState)
    return available ? { status: 'available', latestVersion } : { status: 'up-to-date' }
  } catch {
    return { status: 'error', reason: 'unknown', downloading: false }
  }
}

/** The search for a newer version. What the updater tells by itself is newer than any answer to a question asked before. */
export function useUpdateCheck() {
  const [state, setState] = useState<UpdateCheckState>({ status: 'idle' })
  /** Counts what the updater told by itself. */
  const downloadRevision = useRef(0)

  useEffect(() => {
    const { updater } = window
    let isSuperseded = false
    const unsubscribe = updater?.onDownloadState((download) => {
      isSuperseded = true
      if (download.status === 'idle') return
      downloadRevision.current += 1
      setState((shown) => {
        // A download that fails behind the person's back is tried again by itself.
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
