import { useCallback, useEffect, useRef, useState, type RefObject } from 'react'
import type { ContentEditorHandle } from '../content-editor-handle.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import type { UploadGate } from './use-upload-gate.ts'

/** What happens to the focus after a text was sent. */
export type AfterAccepted = 'none' | 'blur' | 'focus'

interface ComposerSubmitOptions {
  editorRef: RefObject<Pick<ContentEditorHandle, 'getMarkdown' | 'focus' | 'blur'> | null>
  /** Returns the content to send. Nothing is sent if it is empty. */
  normalize?: (markdown: string) => string
  uploadGate: Pick<UploadGate, 'isBlocked'>
  /** Resolves with whether the server has accepted the content. It must show errors itself. */
  onSubmit: (content: string) => Promise<boolean>
  /** Should clear only what was sent, because the user may have continued typing. */
  onAccepted?: () => void
  afterAccepted?: AfterAccepted | (() => AfterAccepted)
  /** The composer's root element. If the user has moved the focus out of it, it stays there. */
  containerRef?: RefObject<HTMLElement | null>
  /**
   * Identifies the text, for a composer that can switch to another text during a request. Texts with different keys are
   * sent independently.
   */
  textKey?: string
}

/**
 * The editor stores a leading space as a character reference. It is removed where it can't change the meaning of the Markdown, and
 * isn't the indentation of several lines.
 */
export const defaultNormalize = (markdown: string): string =>
  markdown.trim().replace(/^(?:&(?:nbsp|#\d+);|\s)+(?=\p{L}.*(?:\n\n|$)|$)/u, '')

/** Sends the text once per submit, and keeps it in the editor until the server has accepted it. */
export function useComposerSubmit(options: ComposerSubmitOptions) {
  const latest = useLatest(options)
  const { textKey: shownKey = '' } = options
  /** The keys of the texts that are being sent. */
  const [submittingKeys, setSubmittingKeys] = useState<readonly string[]>([])
  const inFlight = useRef(new Set<string>())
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
    // Waits a frame, until the host has cleared its text and a closing dialog has restored the focus.
    frame.current = requestAnimationFrame(() => {
      const { editorRef, containerRef } = latest.current
      const [container, focused] = [containerRef?.current, document.activeElement]
      if (mode === 'blur') {
        // The person may have started a new text meanwhile. Without the focus, its next letters would act as shortcuts.
        if (!editorRef.current?.getMarkdown()) editorRef.current?.blur()
      } else if (!container || !focused || focused === document.body || container.contains(focused))
        editorRef.current?.focus()
    })
  }, [latest])

  const submit = useCallback(async () => {
    const { editorRef, normalize = defaultNormalize, uploadGate, onSubmit, textKey = '' } = latest.current
    const content = normalize(editorRef.current?.getMarkdown() ?? '')
    if (!content || inFlight.current.has(textKey) || uploadGate.isBlocked()) return
    inFlight.current.add(textKey)
    setSubmittingKeys([...inFlight.current])
    try {
      if (await onSubmit(content)) {
        latest.current.onAccepted?.()
        moveFocus()
      }
    } catch {
      // `onSubmit` has already shown the error, and the text is still in the editor.
    } finally {
      inFlight.current.delete(textKey)
      setSubmittingKeys([...inFlight.current])
    }
  }, [latest, moveFocus])

  return { submitting: submittingKeys.includes(shownKey), submit }
}
