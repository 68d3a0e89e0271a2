import { useWSReconnect } from '@quorvel/core/realtime/ws-context.ts'
import { useEffect, useState, useSyncExternalStore } from 'react'
import { createAutoSaver, type AutoSaveInputs } from './auto-saver.ts'

type UseAutoSaveInputs<Value> = Omit<AutoSaveInputs<Value>, 'enabled' | 'delay'> &
  Partial<Pick<AutoSaveInputs<Value>, 'enabled' | 'delay'>>

/**
 * Saves a form while it is edited. An edit whose delay still runs is dropped when the form unmounts, so text fields call `flush` when
 * they lose focus, and forms that a key can close call it when they unmount.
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
