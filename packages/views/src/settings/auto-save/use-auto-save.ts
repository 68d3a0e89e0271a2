import { useWSReconnect } from '@quorvel/core/realtime/ws-context.ts'
import { useEffect, useState, useSyncExternalStore } from 'react'
import { createAutoSaver, type AutoSaveInputs } from './auto-saver.ts'

type UseAutoSaveInputs<Value> = Omit<AutoSaveInputs<Value>, 'enabled' | 'delay'> &
  Partial<Pick<AutoSaveInputs<Value>, 'enabled' | 'delay'>>

/**
 * Saves a form while the user edits it. Changes that are still delayed are lost when the form unmounts. So text fields must call `flush` on
 * blur, and forms that can be closed by keyboard must call it on unmount.
 */
export function useAutoSave<Value>({ enabled = true, delay = 650, ...given }: UseAutoSaveInputs<Value>) {
  const inputs = { ...given, enabled, delay }
  const [saver] = useState(() => createAutoSaver(inputs))
  useEffect(() => saver.update(inputs))
  useEffect(() => saver.start(), [saver])
  const status = useSyncExternalStore(saver.subscribe, saver.getStatus)
  useWSReconnect(() => {
    if (status === 'error') saver.flush()
  })
  return { status, flush: saver.flush, saveNow: saver.saveNow }
}
