import { isSamePassage, useCommentDraftStore } from '@quorvel/core/drafts/comment-draft-store.ts'
import {
  MAX_ANNOTATION_QUOTE_LENGTH,
  MAX_ANNOTATIONS,
  noAnnotations,
  type PendingAnnotation,
  type ReplyAnnotation,
} from '@quorvel/core/drafts/reply-annotations.ts'
import { generateUUID } from '@quorvel/core/lib/generate-uuid.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DiscardQuestion } from '@quorvel/ui/components/discard-question.tsx'
import { OVERLAY_OWNER } from '@quorvel/ui/lib/context-menu-origin.ts'
import { MessageSquarePlus } from 'lucide-react'
import {
  useCallback,
  useEffect,
  useMemo,
  useRef,
  useState,
  type KeyboardEvent,
  type PointerEvent,
  type ReactNode,
} from 'react'
import { toast } from 'sonner'
import type { ContentEditorHandle } from '../../../editor/content-editor-handle.ts'
import { AnnotationComposer } from './annotation-composer.tsx'
import type { AnnotationComposerSlot } from './annotation-controls.ts'
import { CommentSelectionBubble } from './comment-selection-bubble.tsx'
import { useAnnotationDismissal, type DismissalReason } from './use-annotation-dismissal.ts'
import { useAnnotationHighlights } from './use-annotation-highlights.ts'
import {
  annotationRange,
  ANNOTATION_THREAD,
  captureCommentSelection,
  COMMENT_CONTENT,
  type CapturedSelection,
} from './visible-text.ts'

/** A comment or message that can be annotated. */
export interface AnnotationSource {
  id: string
  name: string
  revision?: number | undefined
}

interface CommentAnnotationsOptions {
  issueId: string
  /** The key of the draft that stores the annotations. */
  draftKey: string
  sources: readonly AnnotationSource[]
  enabled: boolean
  onAdded?: () => void
  /** Called before an annotation opens, to unfold its passage. */
  onOpen?: () => void
  /** The source is an editor. Selecting text is then part of writing, and only `addSelection` starts an annotation. */
  editable?: boolean
  markerZIndex?: number
}

type Passage = Pick<
  CapturedSelection,
  'sourceCommentId' | 'quote' | 'start' | 'prefix' | 'suffix' | 'range' | 'element'
>

interface AnnotationAnchor {
  id: string
  range: Range
  element: HTMLElement
}

const noAnchors: readonly AnnotationAnchor[] = []
const drafts = () => useCommentDraftStore.getState()

const passageOf = (
  annotation: ReplyAnnotation,
  { range, element }: Pick<AnnotationAnchor, 'range' | 'element'>,
): Passage => {
  const { sourceCommentId, quote, start, prefix, suffix } = annotation
  return { sourceCommentId, quote, start, prefix, suffix, range, element }
}

function findPassage(container: HTMLElement, annotation: ReplyAnnotation, editable: boolean): Passage | undefined {
  const selector = `[${COMMENT_CONTENT}="${CSS.escape(annotation.sourceCommentId)}"]`
  const element = container.querySelector<HTMLElement>(selector)
  const range = element && annotationRange(element, annotation, editable)
  return range ? passageOf(annotation, { range, element }) : undefined
}

/** Whether a DOM change can affect annotated text. */
const concernsContent = ({ target, addedNodes, removedNodes }: MutationRecord) => {
  const element = target instanceof Element ? target : target.parentElement
  const holdsContent = (node: Node) =>
    node instanceof Element && (node.matches(`[${COMMENT_CONTENT}]`) || node.querySelector(`[${COMMENT_CONTENT}]`))
  return element?.closest(`[${COMMENT_CONTENT}]`) || [...addedNodes, ...removedNodes].some(holdsContent)
}

/** Annotations on passages of comments or messages. They are sent with the next reply, each below a quote of its passage. */
export function useCommentAnnotations(options: CommentAnnotationsOptions) {
  const { issueId, draftKey, sources, enabled, onAdded, onOpen, editable = false, markerZIndex } = options
  const { t } = useT('issues')
  const annotations = useCommentDraftStore(({ drafts: all }) => all[draftKey]?.annotations ?? noAnnotations)
  const stored = useCommentDraftStore(({ drafts: all }) => all[draftKey]?.pendingAnnotation)

  const [selection, setSelection] = useState<Passage>()
  const [editor, setEditor] = useState<PendingAnnotation>()
  const [hasError, setError] = useState(false)
  const [asking, setAsking] = useState<DismissalReason>()
  const [anchors, setAnchors] = useState(noAnchors)
  /** Set while the reply is being sent from the annotation. The draft must not change meanwhile. */
  const sending = useRef<{ draftKey: string; id: string }>(undefined)
  const isSending = () => sending.current?.draftKey === draftKey
  /** After a dismissal, ignores the last update that the note's editor reports when it unmounts. */
  const isDismissed = useRef(false)
  const wantsFocus = useRef<string>(undefined)
  const noteRef = useRef<ContentEditorHandle>(null)
  const addButton = useRef<HTMLButtonElement>(null)

  // When the draft changes, reset the state, because the selection and the open annotation belong to the previous
  // draft.
  const [openFor, setOpenFor] = useState({ draftKey, enabled })
  if (openFor.draftKey !== draftKey || openFor.enabled !== enabled) {
    setOpenFor({ draftKey, enabled })
    setSelection(undefined)
    setEditor(undefined)
    setError(false)
  }

  const needsAnchors = enabled && (annotations.length > 0 || editor !== undefined || stored !== undefined)
  const container = useRef<HTMLElement>(null)
  const [searched, setSearched] = useState<HTMLElement | null>(null)
  const latest = useLatest({ annotations, selection, editor, needsAnchors, sources, asking })
  const cardRef = useCallback(
    (element: HTMLElement | null) => {
      container.current = element
      // Avoids a second render for the many threads without annotations.
      if (element && latest.current.needsAnchors) setSearched(element)
    },
    [latest],
  )

  const close = () => {
    setSelection(undefined)
    setEditor(undefined)
    setError(false)
  }
  const discardNote = () => {
    isDismissed.current = true
    drafts().clearPendingAnnotation(draftKey)
  }
  const focusSource = () => {
    const element = selection?.element
    const target = (editable && element?.querySelector<HTMLElement>('[contenteditable=true]')) || element
    target?.focus({ preventScroll: true })
  }
  const open = (passage: Passage, next: PendingAnnotation) => {
    onOpen?.()
    drafts().clearPendingAnnotation(draftKey)
    isDismissed.current = false
    wantsFocus.current = next.annotation.id
    setSelection(passage)
    setEditor(next)
    setError(false)
  }

  const capture = () =>
    container.current ? captureCommentSelection(container.current, window.getSelection(), editable) : undefined

  const add = (passage: Passage | undefined) => {
    if (isSending()) return
    const source = passage && sources.find(({ id }) => id === passage.sourceCommentId)
    if (!source) {
      toast.error(t(($) => $.reply.annotations.selection_failed))
      return
    }
    const { sourceCommentId, quote, start, prefix, suffix } = passage
    const place = { sourceCommentId, quote, start, prefix, suffix }
    const known = annotations.find((annotation) => isSamePassage(annotation, place))
    if (!known && quote.length > MAX_ANNOTATION_QUOTE_LENGTH) {
      setSelection(passage)
      setError(true)
      toast.error(t(($) => $.reply.annotations.quote_limit, { count: MAX_ANNOTATION_QUOTE_LENGTH }))
      return
    }
    const annotation = known ?? {
      ...place,
      id: generateUUID(),
      sourceActorName: source.name,
      ...(source.revision !== undefined && { sourceRevision: source.revision }),
      note: '',
    }
    open(passage, { annotation, existing: known !== undefined })
    window.getSelection()?.removeAllRanges()
  }

  const editAnnotation = (id: string, scrollToSource = false): boolean => {
    const annotation = annotations.find((held) => held.id === id)
    if (isSending() || !annotation || !container.current) return false
    const passage = findPassage(container.current, annotation, editable)
    if (!passage) return false
    if (scrollToSource) passage.range.startContainer.parentElement?.scrollIntoView({ block: 'center' })
    open(passage, { annotation, existing: true })
    return true
  }

  const confirmNote = (note: string, dismissAfter: boolean): boolean => {
    if (!editor || note.trim() === '') return false
    const { annotation, existing } = editor
    const id = existing ? annotation.id : drafts().addAnnotation(draftKey, { ...annotation, note })
    if (id === undefined) {
      setError(true)
      return false
    }
    drafts().updateAnnotation(draftKey, id, note)
    drafts().clearPendingAnnotation(draftKey)
    if (dismissAfter) {
      isDismissed.current = true
      close()
      focusSource()
    } else setEditor({ annotation: { ...annotation, id, note }, existing: true })
    if (!existing) onAdded?.()
    return true
  }

  // A saved annotation is missing in the list if it was sent with the reply, or removed in another place.
  const isGone = editor?.existing === true && !annotations.some(({ id }) => id === editor.annotation.id)
  useEffect(() => {
    if (!isGone) return
    isDismissed.current = true
    drafts().clearPendingAnnotation(draftKey)
    setEditor(undefined)
    setSelection(undefined)
  }, [isGone, draftKey])

  const writingId = editor?.annotation.id
  const storedId = stored?.annotation.id
  useEffect(() => {
    const root = searched?.isConnected ? searched : container.current
    if (!needsAnchors || !root) {
      setAnchors(noAnchors)
      return undefined
    }
    const locate = () => {
      const found = annotations.flatMap((annotation): AnnotationAnchor[] => {
        const passage = findPassage(root, annotation, editable)
        return passage ? [{ id: annotation.id, range: passage.range, element: passage.element }] : []
      })
      setAnchors(found.length > 0 ? found : noAnchors)

      const { editor: writing, selection: selected } = latest.current
      if (writingId === undefined && !selected) {
        const unfinished = drafts().getPendingAnnotation(draftKey)
        if (!unfinished || unfinished.annotation.id !== storedId) return
        if (unfinished.existing && !annotations.some(({ id }) => id === unfinished.annotation.id)) {
          drafts().clearPendingAnnotation(draftKey)
          return
        }
        const passage = findPassage(root, unfinished.annotation, editable)
        if (!passage) return
        isDismissed.current = false
        setSelection(passage)
        setEditor(unfinished)
        return
      }
      if (!selected) return
      const saved = annotations.find((annotation) => isSamePassage(annotation, selected))
      const anchor = found.find(({ id }) => id === saved?.id)
      // A saved annotation that is no longer in the list was sent or removed. The effect above closes it.
      const isNew = writing?.existing === false && writing.annotation.sourceCommentId === selected.sourceCommentId
      if (saved && anchor) setSelection(passageOf(saved, anchor))
      else if (!saved && isNew) setSelection(findPassage(root, writing.annotation, editable) ?? selected)
      else if (saved ? writing?.annotation.id !== saved.id : !selected.element.isConnected) {
        setSelection(undefined)
        setEditor(undefined)
      }
    }
    locate()
    const watcher = new MutationObserver((changes) => {
      if (changes.some(concernsContent)) locate()
    })
    watcher.observe(root, { childList: true, subtree: true, characterData: true })
    return () => watcher.disconnect()
  }, [annotations, draftKey, editable, latest, needsAnchors, searched, storedId, writingId])

  const savedRanges = useMemo(() => anchors.map(({ range }) => range), [anchors])
  const { styles } = useAnnotationHighlights(savedRanges, editor && selection?.range)
  const hasUnsavedNote = () => {
    const saved = annotations.find(({ id }) => id === writingId)?.note ?? ''
    return editor !== undefined && (noteRef.current?.getMarkdown() ?? saved).trim() !== saved.trim()
  }
  const dismiss = (reason: DismissalReason) => {
    setAsking(undefined)
    close()
    discardNote()
    if (reason === 'escape') focusSource()
  }
  useAnnotationDismissal({
    source: selection?.element,
    owner: draftKey,
    onDismiss(reason) {
      if (isSending()) return
      if (hasUnsavedNote()) setAsking(reason)
      else dismiss(reason)
    },
  })

  const captureSoon = () => {
    // Deferred, because a click on selected text clears the selection only after this event.
    setTimeout(() => {
      if (!enabled || isSending() || latest.current.asking) return
      const captured = capture()
      if (!captured || !latest.current.sources.some(({ id }) => id === captured.sourceCommentId)) return
      setSelection(captured)
      setEditor(undefined)
      setError(false)
      discardNote()
    })
  }
  const isInContent = (target: EventTarget) =>
    target instanceof Element && target.closest(`[${COMMENT_CONTENT}]`) !== null
  const captureProps = {
    [ANNOTATION_THREAD]: draftKey,
    ...(enabled &&
      !editable && {
        onPointerUp({ target }: PointerEvent) {
          if (isInContent(target) && !(target as Element).closest('button, [contenteditable=true]')) captureSoon()
        },
        onKeyUp({ key, shiftKey, target }: KeyboardEvent) {
          if (shiftKey && key.startsWith('Arrow') && isInContent(target)) captureSoon()
        },
        onKeyDown(event: KeyboardEvent) {
          if (event.key !== 'Tab' || event.shiftKey || !selection || editor || !isInContent(event.target)) return
          event.preventDefault()
          addButton.current?.focus()
        },
      }),
  }

  const alert = hasError && (
    <p
      role="alert"
      className="mt-1 rounded-popover bg-popover px-3 py-2 text-caption text-destructive shadow-menu ring-1 ring-surface-border"
    >
      {selection && selection.quote.length > MAX_ANNOTATION_QUOTE_LENGTH
        ? t(($) => $.reply.annotations.quote_limit, { count: MAX_ANNOTATION_QUOTE_LENGTH })
        : t(($) => $.reply.annotations.count_limit, { count: MAX_ANNOTATIONS })}
    </p>
  )

  const popup: ReactNode = enabled && (
    <>
      {(annotations.length > 0 || editor) && <style>{styles}</style>}
      {editor && (
        <DiscardQuestion
          open={asking !== undefined}
          onKeep={() => setAsking(undefined)}
          onDiscard={() => asking && dismiss(asking)}
          {...{ [OVERLAY_OWNER]: draftKey }}
        />
      )}
      {anchors.map(({ id, range, element }) => {
        const number = annotations.findIndex((annotation) => annotation.id === id) + 1
        if (number === 0) return null
        return (
          <CommentSelectionBubble
            key={id}
            range={range}
            source={element}
            owner={draftKey}
            markerRanges={anchors.filter((anchor) => anchor.element === element).map((anchor) => anchor.range)}
            {...(markerZIndex !== undefined && { markerZIndex })}
          >
            <button
              type="button"
              aria-label={t(($) => $.reply.annotations.edit, { number })}
              aria-expanded={writingId === id}
              onClick={() => editAnnotation(id)}
              className="grid size-5 place-items-center rounded-full bg-brand text-micro text-brand-foreground tabular-nums shadow-menu"
            >
              {number}
            </button>
          </CommentSelectionBubble>
        )
      })}
      {selection && !editor && (
        <CommentSelectionBubble range={selection.range} source={selection.element} owner={draftKey}>
          <div className="rounded-popover bg-popover p-1 shadow-menu ring-1 ring-surface-border">
            <Button
              ref={addButton}
              variant="ghost"
              size="sm"
              // Keep the text selected when the button is pressed.
              onPointerDown={(event) => event.preventDefault()}
              onMouseDown={(event) => event.preventDefault()}
              onClick={() => add(selection)}
            >
              <MessageSquarePlus size={16} />
              {editable ? t(($) => $.reply.annotations.add_comment) : t(($) => $.reply.annotations.add)}
            </Button>
          </div>
          {alert}
        </CommentSelectionBubble>
      )}
    </>
  )

  const composer: AnnotationComposerSlot | undefined =
    enabled && editor && selection
      ? {
          pending: editor.annotation,
          render(controls) {
            const { annotation, existing } = editor
            const source = sources.find(({ id }) => id === annotation.sourceCommentId)
            const isChanged =
              source?.revision !== undefined &&
              annotation.sourceRevision !== undefined &&
              source.revision !== annotation.sourceRevision
            return (
              <CommentSelectionBubble
                key={`${draftKey}:${annotation.id}`}
                range={selection.range}
                source={selection.element}
                owner={draftKey}
                keepVisibleWhenDetached
                onPositioned={() => {
                  if (wantsFocus.current !== annotation.id) return
                  wantsFocus.current = undefined
                  // On touch devices, the on-screen keyboard would cover the passage.
                  if (matchMedia('(pointer: fine)').matches) noteRef.current?.focus()
                }}
              >
                <AnnotationComposer
                  issueId={issueId}
                  owner={draftKey}
                  annotation={annotation}
                  existing={existing}
                  number={annotations.findIndex(({ id }) => id === annotation.id) + 1}
                  editorRef={noteRef}
                  controls={controls}
                  sourceMissing={!source}
                  sourceChanged={isChanged}
                  canSave={existing || annotations.length < MAX_ANNOTATIONS}
                  onChange={(note) => {
                    if (isDismissed.current || isSending()) return
                    const next = { annotation: { ...annotation, note }, existing }
                    if (note.trim() === '') drafts().clearPendingAnnotation(draftKey)
                    else drafts().setPendingAnnotation(draftKey, next)
                    setEditor(next)
                    setError(false)
                  }}
                  onSave={confirmNote}
                  onBusyChange={(isBusy) => {
                    if (isBusy) sending.current = { draftKey, id: annotation.id }
                    else if (sending.current?.id === annotation.id) sending.current = undefined
                  }}
                  {...(existing && {
                    onRemove: () => {
                      drafts().removeAnnotation(draftKey, annotation.id)
                      isDismissed.current = true
                      close()
                      focusSource()
                    },
                  })}
                />
                {alert}
              </CommentSelectionBubble>
            )
          },
        }
      : undefined

  return {
    /** Goes on the element around all sources, together with `captureProps`. */
    cardRef,
    captureProps,
    popup,
    /** Pass this to the composer of the draft. */
    composer,
    /** Opens a saved annotation beside its passage. Returns whether the passage was found. */
    editAnnotation,
    /** Starts an annotation on the selected text. */
    addSelection: () => add(capture()),
    /** The comment whose annotation is being written. It must stay mounted. */
    activeSourceCommentId: (editor ?? stored)?.annotation.sourceCommentId,
  }
}

export type CommentAnnotations = ReturnType<typeof useCommentAnnotations>
