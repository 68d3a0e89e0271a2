/*
 * Lets the user annotate an agent's replies in a chat and reopen an annotation whose message isn't
 * loaded or rendered yet. The hook turns the annotatable messages of the loaded pages into sources
 * for `useCommentAnnotations`, and puts its own `editAnnotation` over the one from there. To reach
 * a distant message, it loads older pages, asks the list through `revealSourceRef` to show the
 * message, and then tries on successive frames to open the annotation. The later steps check that
 * no newer attempt, other chat or unmount has ended theirs.
 */
import { chatMessagesPageOptions } from '@quorvel/core/chat/chat-messages.ts'
import { commentDraftKeys, useCommentDraftStore } from '@quorvel/core/drafts/comment-draft-store.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ChatMessagesPage } from '@quorvel/core/types/chat.ts'
import { useInfiniteQuery } from '@tanstack/react-query'
import { useEffect, useMemo, useRef } from 'react'
import { toast } from 'sonner'
import { useCommentAnnotations } from '../../issues/timeline/annotations/use-comment-annotations.tsx'
import type { ChatAnnotations, RevealChatMessage } from './chat-annotations.ts'
import { isAnnotatableChatMessage } from './chat-rows.ts'

/** The number of frames to wait until the annotated text is rendered. */
const REVEAL_RETRY_FRAMES = 60
const MARKER_Z_INDEX = 50

const hasMessage = (pages: readonly ChatMessagesPage[] | undefined, id: string) =>
  pages?.some(({ messages }) => messages.some((message) => message.id === id)) ?? false

interface PagedMessages {
  fetchNextPage: () => Promise<{
    data?: { pages: readonly ChatMessagesPage[] } | undefined
    hasNextPage: boolean
    isError: boolean
  }>
}

/** Loads older pages until one contains the message. Returns false if none does or if a request has failed. */
async function loadOlderUntil({ fetchNextPage }: PagedMessages, id: string): Promise<boolean> {
  for (;;) {
    const { data, hasNextPage, isError } = await fetchNextPage()
    if (hasMessage(data?.pages, id)) return true
    // A failed request can leave `hasNextPage` true, and without `isError` the loop would then
    // repeat it endlessly.
    if (isError || !hasNextPage) return false
  }
}

interface ChatAnnotationOptions {
  sessionId: string | null | undefined
  agentName: string | undefined
  enabled: boolean
}

/**
 * Manages the user's annotations of an agent's replies. They are sent with the next message, each below the quoted
 * text.
 */
export function useChatAnnotations({ sessionId, agentName = '', enabled }: ChatAnnotationOptions): ChatAnnotations {
  const { t } = useT('issues')
  const draftKey = commentDraftKeys.chat(sessionId ?? '')
  const query = useInfiniteQuery(chatMessagesPageOptions(sessionId ?? ''))
  const pages = query.data?.pages
  const sources = useMemo(
    () =>
      (pages ?? [])
        .flatMap(({ messages }) => messages)
        .filter(isAnnotatableChatMessage)
        .map(({ id }) => ({ id, name: agentName })),
    [pages, agentName],
  )
  const inner = useCommentAnnotations({
    issueId: '',
    draftKey,
    sources,
    enabled: enabled && Boolean(sessionId),
    markerZIndex: MARKER_Z_INDEX,
  })
  const revealSourceRef = useRef<RevealChatMessage>(null)
  // Retries run after the render that started them, so they read the current draft key and
  // `editAnnotation` from here instead of from their closure.
  const latest = useLatest({ draftKey, editAnnotation: inner.editAnnotation })

  /**
   * The number of the latest attempt to open an annotation whose text isn't rendered yet. Earlier attempts are
   * cancelled, and so are those in another chat.
   */
  const attempt = useRef(0)
  const frame = useRef(0)
  // The returned check compares its own number and the draft key of the render that started it. If
  // attempt 3 is still loading pages when attempt 4 begins, the check of 3 returns false from then
  // on.
  const startAttempt = () => {
    cancelAnimationFrame(frame.current)
    attempt.current += 1
    const own = attempt.current
    return () => attempt.current === own && latest.current.draftKey === draftKey
  }
  useEffect(() => {
    const [attempts, frames] = [attempt, frame]
    return () => {
      cancelAnimationFrame(frames.current)
      // Cancelling the frame doesn't stop a page request that is under way. The raised number
      // makes its result be ignored.
      attempts.current += 1
    }
  }, [])

  const reportMissing = () => toast.error(t(($) => $.reply.annotations.source_changed))

  const openOnceRendered = (
    annotationId: string,
    messageId: string,
    wasRevealed: boolean,
    isCurrent: () => boolean,
  ) => {
    let isRevealed = wasRevealed
    let tries = 0
    const tryToOpen = () => {
      if (!isCurrent()) return
      isRevealed ||= revealSourceRef.current?.(messageId) ?? false
      if (isRevealed && latest.current.editAnnotation(annotationId, true)) return
      tries += 1
      // The 60th failed try shows the error instead of requesting another frame, after about a
      // second at 60 frames per second.
      if (tries < REVEAL_RETRY_FRAMES) frame.current = requestAnimationFrame(tryToOpen)
      else reportMissing()
    }
    frame.current = requestAnimationFrame(tryToOpen)
  }

  // Returns false if the draft has no annotation with this id. True can also mean that loading or
  // retrying has just begun, and a failure then appears as a toast.
  const editAnnotation = (id: string, scrollToSource = false): boolean => {
    const isCurrent = startAttempt()
    const held = useCommentDraftStore.getState().drafts[draftKey]?.annotations
    const messageId = held?.find((annotation) => annotation.id === id)?.sourceCommentId
    if (messageId === undefined) return false
    if (!scrollToSource) return inner.editAnnotation(id)
    if (!hasMessage(pages, messageId)) {
      if (!query.hasNextPage) return inner.editAnnotation(id, true)
      void loadOlderUntil(query, messageId).then((isFound) => {
        if (!isCurrent()) return
        if (isFound) openOnceRendered(id, messageId, false, isCurrent)
        else reportMissing()
      })
      return true
    }
    if (!revealSourceRef.current?.(messageId)) return inner.editAnnotation(id, true)
    if (!inner.editAnnotation(id, true)) openOnceRendered(id, messageId, true, isCurrent)
    return true
  }

  return { ...inner, draftKey, revealSourceRef, editAnnotation }
}
