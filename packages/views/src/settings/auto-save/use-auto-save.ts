import { useEffect, useState, useSyncExternalStore } from 'react'
import { createAutoSaver, type AutoSaveInputs } from './auto-saver.ts'
import type { useKeptEdit } from './use-kept-edit.ts'

interface UseAutoSaveInputs<Value>
  extends Omit<AutoSaveInputs<Value>, 'enabled' | 'delay'>, Partial<Pick<AutoSaveInputs<Value>, 'enabled' | 'delay'>> {
  /** The texts that the value consists of. */
  texts?: readonly Pick<ReturnType<typeof useKeptEdit>, 'endIfUnchanged'>[]
}

/**
 * Saves a form while the user edits it. Changes that are still delayed are lost when the form unmounts, so pass
 * `flush` to `useReportOnLeave`. Text fields also call it on blur, to save at once.
 */
export function useAutoSave<Value>({ enabled = true, delay = 650, texts = [], ...given }: UseAutoSaveInputs<Value>) {
  const inputs = { ...given, enabled, delay }
  const [saver] = useState(() => createAutoSaver(inputs))
  useEffect(() => {
    if (saver.update(inputs)) for (const text of texts) text.endIfUnchanged()
  })
  useEffect(() => saver.start(), [saver])
  const status = useSyncExternalStore(saver.subscribe, saver.getStatus)
  return { status, flush: saver.flush, saveNow: saver.saveNow }
}
