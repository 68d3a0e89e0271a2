import { refreshAndWait } from '@quorvel/core/cache/refresh-and-wait.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useWSReconnect } from '@quorvel/core/realtime/ws-context.ts'
import { notifyManager, useQueryClient, type QueryKey } from '@tanstack/react-query'
import { useEffect, useState, useSyncExternalStore } from 'react'
import { createAutoSaver, type AutoSaveInputs } from './auto-saver.ts'
import type { useKeptEdit } from './use-kept-edit.ts'

interface UseAutoSaveInputs<Value>
  extends Omit<AutoSaveInputs<Value>, 'enabled' | 'delay'>, Partial<Pick<AutoSaveInputs<Value>, 'enabled' | 'delay'>> {
  /** The cached data that contains the saved value, if others can change it too. */
  source?: QueryKey | undefined
  /** The texts that the value consists of. */
  texts?: readonly Pick<ReturnType<typeof useKeptEdit>, 'yieldToNewer' | 'endIfUnchanged'>[]
}

/**
 * Saves a form while the user edits it. Changes that are still delayed are lost when the form unmounts. So text fields must call `flush` on
 * blur, and forms that can be closed by keyboard must call it on unmount.
 */
export function useAutoSave<Value>({
  enabled = true,
  delay = 650,
  source,
  texts = [],
  ...given
}: UseAutoSaveInputs<Value>) {
  const client = useQueryClient()
  const inputs = { ...given, enabled, delay }
  const [saver] = useState(() => createAutoSaver(inputs))
  useEffect(() => {
    if (saver.update(inputs)) for (const text of texts) text.endIfUnchanged()
  })
  useEffect(() => saver.start(), [saver])
  const status = useSyncExternalStore(saver.subscribe, saver.getStatus)
  const retry = useLatest(() => {
    const outdated = texts.filter((text) => text.yieldToNewer())
    if (status === 'error' && outdated.length === 0) saver.flush()
  })
  useWSReconnect(() => {
    if (status !== 'error') return
    // Somebody else may have changed the saved value during the outage. The form shows it after the query's observers
    // were notified.
    void refreshAndWait(client, source ? [source] : []).then(() => notifyManager.schedule(() => retry.current()))
  })
  return { status, flush: saver.flush, saveNow: saver.saveNow }
}
