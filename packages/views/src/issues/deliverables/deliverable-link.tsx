import { issueTimelineOptions } from '@quorvel/core/issues/queries/issue-side-records.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react'
import { toast } from 'sonner'
import { usePreviewSequence } from '../../attachments/viewer/preview-sequence-context.ts'
import { deliverableKey, type DeliverableFile } from './deliverable-files.ts'

export type LinkRead = 'pending' | 'failed' | 'ready'

/**
 * Reads the timeline again for a followed link. The cached one can be older than the upload for which the link was shared.
 * `dataUpdatedAt` is that of the timeline on screen.
 */
export function useFreshTimelineRead(issueId: string, name: string | undefined, dataUpdatedAt: number): LinkRead {
  const cache = useQueryClient()
  const [record, setRecord] = useState<{ key: string; at: number | 'failed' }>()
  const key = `${issueId}\0${name}`
  useEffect(() => {
    if (name === undefined) return undefined
    let isCurrent = true
    const finish = (at: number | 'failed') => {
      if (isCurrent) setRecord({ key, at })
    }
    const options = issueTimelineOptions(issueId)
    cache.fetchQuery({ ...options, staleTime: 0, retry: 1 }).then(
      () => finish(cache.getQueryState(options.queryKey)?.dataUpdatedAt ?? 0),
      () => finish('failed'),
    )
    return () => {
      isCurrent = false
    }
  }, [cache, issueId, name, key])
  if (name === undefined || record?.key !== key) return 'pending'
  if (record.at === 'failed') return 'failed'
  return dataUpdatedAt >= record.at ? 'ready' : 'pending'
}

/** Tells when the reader is done with the file of a link: once neither the viewer nor the overview is open any more. */
export function useDeliverableLinkSession(onDone: (() => void) | undefined) {
  const state = useRef<'off' | 'viewer' | 'overview'>('off')
  const done = useLatest(onDone)
  return useMemo(() => {
    const finish = () => {
      state.current = 'off'
      done.current?.()
    }
    return {
      onOpenedInViewer: () => {
        state.current = 'viewer'
      },
      onViewerOpened: () => {
        if (state.current === 'overview') state.current = 'viewer'
      },
      onViewerClosed: () => {
        if (state.current === 'viewer') finish()
      },
      onOverviewOpenedFromViewer: () => {
        if (state.current === 'viewer') state.current = 'overview'
      },
      onOverviewClosed: () => {
        // The overview closes just before it opens a file in the viewer.
        queueMicrotask(() => {
          if (state.current === 'overview') finish()
        })
      },
    }
  }, [done])
}

interface OpenDeliverableOnLoadProps {
  name: string
  files: readonly DeliverableFile[]
  read: LinkRead
  onOpenedInViewer: () => void
  /** Opens a file that is not among those of the page. It stays open although this component goes with the link. */
  onOpenAlone: (attachment: FileAttachment) => void
  onDone: () => void
}

/** Opens the file that a followed link names, once. Each name gets a component of its own: give it as the `key`. */
export function OpenDeliverableOnLoad({
  name,
  files,
  read,
  onOpenedInViewer,
  onOpenAlone,
  onDone,
}: OpenDeliverableOnLoadProps) {
  const { t } = useT('issues')
  const { openAt } = usePreviewSequence()
  const isHandled = useRef(false)
  const handle = useEffectEvent(() => {
    // Closing the viewer, or a newer version, never opens the file again.
    if (isHandled.current) return
    isHandled.current = true
    if (read === 'failed') {
      toast.error(t(($) => $.deliverables.link_load_failed, { name }))
      return
    }
    const file = files.find(({ key }) => key === deliverableKey(name))
    if (!file) {
      toast.error(t(($) => $.deliverables.not_found, { name }))
      onDone()
    } else if (openAt(file.latest.id, { stayOnError: true })) onOpenedInViewer()
    else {
      onOpenAlone(file.latest)
      onDone()
    }
  })
  useEffect(() => {
    if (read !== 'pending') handle()
  }, [read])
  return null
}
