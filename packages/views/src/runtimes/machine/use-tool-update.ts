import { hasStatus } from '@quorvel/core/api/api-error.ts'
import { api } from '@quorvel/core/api/client.ts'
import type { RuntimeUpdate } from '@quorvel/core/api/endpoints/runtimes.ts'
import { sameReleaseVersion } from '@quorvel/core/runtimes/cli-version.ts'
import { fetchLatestVersion } from '@quorvel/core/runtimes/latest-tool-release.ts'
import { useEffect, useState } from 'react'

export type UpdateNote = 'expired' | 'busy' | 'another_update' | 'cancel_failed' | 'cancel_conflict' | 'initiate_failed'

const UNFINISHED = new Set(['pending', 'running', 'scheduled'])
export const isUnfinished = ({ status }: RuntimeUpdate): boolean => UNFINISHED.has(status)

/** Returns a neutral note for a failure that the machine didn't cause, which is shown instead of an error. */
export function neutralFailure({ status, error }: RuntimeUpdate): UpdateNote | undefined {
  if (status === 'expired') return 'expired'
  if (status !== 'failed') return undefined
  if (error.includes('agent work is starting or still active')) return 'busy'
  return error.includes('already in progress') || error.includes('already queued or in progress')
    ? 'another_update'
    : undefined
}

const orNothing = <Answer>(question: Promise<Answer>) => question.catch(() => null)

/** Starts, tracks and cancels the update of a machine's command-line tool. */
export function useToolUpdate(runtimeId: string | undefined, currentVersion: string | null) {
  const [latest, setLatest] = useState<string>()
  const [update, setUpdate] = useState<RuntimeUpdate | null>(null)
  const [note, setNote] = useState<UpdateNote>()
  const [isSubmitting, setSubmitting] = useState(false)
  const [isCancelling, setCancelling] = useState(false)
  const [asked, setAsked] = useState(runtimeId)
  if (asked !== runtimeId) {
    setAsked(runtimeId)
    setUpdate(null)
    setNote(undefined)
  }

  useEffect(() => {
    void fetchLatestVersion().then(setLatest)
  }, [])

  useEffect(() => {
    if (!runtimeId) return undefined
    let isCurrent = true
    void orNothing(api.getActiveUpdate(runtimeId)).then((active) => isCurrent && active && setUpdate(active))
    return () => {
      isCurrent = false
    }
  }, [runtimeId])

  const followedId = update && isUnfinished(update) ? update.id : undefined
  const period = update?.status === 'scheduled' ? 10_000 : 2000
  useEffect(() => {
    if (!runtimeId || followedId === undefined) return undefined
    const look = async () => {
      const answer = await orNothing(api.getUpdateResult(runtimeId, followedId))
      if (answer) setUpdate((held) => (held?.id === answer.id ? answer : held))
    }
    const timer = setInterval(() => void look(), period)
    return () => clearInterval(timer)
  }, [runtimeId, followedId, period])

  // The machine can report its new version before the server marks the update as finished.
  if (update?.status === 'running' && currentVersion && sameReleaseVersion(currentVersion, update.target_version))
    setUpdate({ ...update, status: 'completed', output: `Updated to ${update.target_version}` })

  const isCompleted = update?.status === 'completed'
  useEffect(() => {
    if (!isCompleted) return undefined
    const timer = setTimeout(() => setUpdate(null), 5000)
    return () => clearTimeout(timer)
  }, [isCompleted])

  async function handleUpdate() {
    if (!latest || !runtimeId) return
    setSubmitting(true)
    setNote(undefined)
    try {
      setUpdate(await api.initiateUpdate(runtimeId, latest))
    } catch (error) {
      const active = hasStatus(error, 409) ? await orNothing(api.getActiveUpdate(runtimeId)) : null
      setUpdate(active ?? null)
      if (!active) setNote('initiate_failed')
    }
    setSubmitting(false)
  }

  async function handleCancel() {
    if (!runtimeId || !update) return
    const take = (answer: RuntimeUpdate) => setUpdate(answer.status === 'cancelled' ? null : answer)
    setCancelling(true)
    setNote(undefined)
    try {
      take(await api.cancelUpdate(runtimeId, update.id))
    } catch (error) {
      const fresh = await orNothing(api.getUpdateResult(runtimeId, update.id))
      if (fresh) take(fresh)
      if (!hasStatus(error, 409)) setNote('cancel_failed')
      else if (fresh?.status === 'running') setNote('cancel_conflict')
    }
    setCancelling(false)
  }

  return {
    latest,
    update,
    note,
    isSubmitting,
    isCancelling,
    handleUpdate: () => void handleUpdate(),
    handleCancel: () => void handleCancel(),
  }
}
