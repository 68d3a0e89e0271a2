import { useIssueTextDraftStore } from '@quorvel/core/drafts/issue-text-draft-store.ts'
import { useUpdateProject } from '@quorvel/core/projects/project-mutations.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react'

/** Saves a project's description one text after the other, and keeps what could not be saved, also across a reload. */
export function useDescriptionSaves({ id, description }: Pick<Project, 'id' | 'description'>) {
  const { mutateAsync: update } = useUpdateProject()
  const unsaved = useIssueTextDraftStore((state) => state.drafts[`description:${id}`])?.text ?? null
  const [isFailed, setFailed] = useState(false)
  /** The newest text that has not been sent. */
  const waiting = useRef<string | null>(null)
  const isSending = useRef(false)

  const send = useCallback(async () => {
    if (isSending.current) return
    isSending.current = true
    const { read, drop } = useIssueTextDraftStore.getState()
    try {
      while (waiting.current !== null) {
        const text = waiting.current
        waiting.current = null
        await update({ id, description: text || null })
        if (read(id, 'description')?.text === text) drop(id, 'description')
      }
      setFailed(false)
    } catch {
      setFailed(true)
    } finally {
      isSending.current = false
    }
  }, [id, update])

  const save = useCallback(
    (text: string, base = '') => {
      waiting.current = text
      useIssueTextDraftStore.getState().keep(id, 'description', { text, base })
      void send()
    },
    [id, send],
  )
  const discard = () => {
    useIssueTextDraftStore.getState().drop(id, 'description')
    setFailed(false)
  }

  // The window closed before the last text was saved.
  const resume = useEffectEvent(() => {
    const left = useIssueTextDraftStore.getState().read(id, 'description')
    if (!left) return
    // Somebody else may have written since: then the person decides.
    if (left.base === (description ?? '')) save(left.text, left.base)
    else setFailed(true)
  })
  useEffect(() => resume(), [])

  return { unsaved, isFailed, save, retry: () => unsaved !== null && save(unsaved, description ?? ''), discard }
}
