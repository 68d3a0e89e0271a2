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
 * Refetches the timeline after a link was followed, because the cached timeline can be older than the linked file.
 * `dataUpdatedAt` is that of the visible timeline.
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

/** Reports when the linked file is closed: neither the viewer nor the overview is open any more. */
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
  /** Opens a file that isn't one of the page's files. It stays open when this component unmounts. */
  onOpenAlone: (attachment: FileAttachment) => void
  onDone: () => void
}

/** Opens the file of a link once. Use the file's name as `key`, so that the next link mounts a new component. */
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
    // Neither closing the viewer nor a newer version opens the file again.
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
