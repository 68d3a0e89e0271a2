import { useCallback, useEffect, useRef, useState, type RefObject } from 'react'
import type { ContentEditorHandle } from '../content-editor-handle.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import type { UploadGate } from './use-upload-gate.ts'

/** Where the caret goes once a text is sent: nowhere, out of the editor, or back into it. */
export type AfterAccepted = 'none' | 'blur' | 'focus'

interface ComposerSubmitOptions {
  /** A title editor will do, where `normalize` gets the content from elsewhere. */
  editorRef: RefObject<Partial<Pick<ContentEditorHandle, 'getMarkdown' | 'focus' | 'blur'>> | null>
  /** The content to send; an empty one is not sent. */
  normalize?: (markdown: string) => string
  uploadGate: Pick<UploadGate, 'isBlocked'>
  /** Answers whether the server took the content. It reports its own failures. */
  onSubmit: (content: string) => Promise<boolean>
  /** Clears what was sent, and only that: the person may have written on. */
  onAccepted?: () => void
  afterAccepted?: AfterAccepted | (() => AfterAccepted)
  /** The composer's outer element. A focus that the person moved out of it stays there. */
  containerRef?: RefObject<HTMLElement | null>
}

/** A line's first space is written as a character reference. It goes where nothing follows, or a letter, which begins no block. */
export const defaultNormalize = (markdown: string): string =>
  markdown.trim().replace(/^(?:&(?:nbsp|#\d+);|\s)+(?=\p{L}|$)/u, '')

/** Sends what is written, once for each press, and leaves it in place until the server has it. */
export function useComposerSubmit(options: ComposerSubmitOptions) {
  const latest = useLatest(options)
  const [submitting, setSubmitting] = useState(false)
  const isInFlight = useRef(false)
  const isMounted = useRef(false)
  const frame = useRef(0)

  useEffect(() => {
    isMounted.current = true
    return () => {
      isMounted.current = false
      cancelAnimationFrame(frame.current)
    }
  }, [])

  const moveFocus = useCallback(() => {
    const { afterAccepted = 'none' } = latest.current
    const mode = typeof afterAccepted === 'function' ? afterAccepted() : afterAccepted
    if (mode === 'none' || !isMounted.current) return
    cancelAnimationFrame(frame.current)
    // In the next frame the host has cleared its text, and a dialog has settled its focus.
    frame.current = requestAnimationFrame(() => {
      const { editorRef, containerRef } = latest.current
      const [container, focused] = [containerRef?.current, document.activeElement]
      if (mode === 'blur') editorRef.current?.blur?.()
      else if (!container || !focused || focused === document.body || container.contains(focused))
        editorRef.current?.focus?.()
    })
  }, [latest])

  const submit = useCallback(async () => {
    const { editorRef, normalize = defaultNormalize, uploadGate, onSubmit } = latest.current
    const content = normalize(editorRef.current?.getMarkdown?.() ?? '')
    if (!content || isInFlight.current || uploadGate.isBlocked()) return
    isInFlight.current = true
    setSubmitting(true)
    try {
      if (await onSubmit(content)) {
        latest.current.onAccepted?.()
        moveFocus()
      }
    } catch {
      // The host has told the person, and the text is still there.
    } finally {
      isInFlight.current = false
      setSubmitting(false)
    }
  }, [latest, moveFocus])

  return { submitting, submit }
}
