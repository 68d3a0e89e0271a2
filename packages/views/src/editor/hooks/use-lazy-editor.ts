import { useCallback, useEffect, useRef, useState, type RefObject } from 'react'
import type { ContentEditorHandle, Point } from '../content-editor-handle.ts'
import type { TextAnchor } from '../utils/text-anchor.ts'

/** Where the caret goes: the place in the window that was clicked, or better the place in the text that was drawn there. */
export interface LazyEditorTarget extends Point {
  anchor?: TextAnchor
}

interface LazyEditorOptions {
  /** For composers that have something to show. */
  initialActive?: boolean
  editorRef: RefObject<Partial<ContentEditorHandle> | null>
  /** Names what is written about. Another one begins anew. */
  resetKey?: string
}

/** What waits for the editor. */
interface Waiting {
  /** Whose editor. */
  key: string | undefined
  wantsFocus: boolean
  target: LazyEditorTarget | undefined
  files: File[]
}
const nothing = (key?: string): Waiting => ({ key, wantsFocus: false, target: undefined, files: [] })

/**
 * Shows a composer as plain text until somebody wants to write, as an editor costs too much to make for each. While `active` the
 * host draws the editor, out of sight until `ready`; until then it draws the plain text.
 */
export function useLazyEditor({ initialActive = false, editorRef, resetKey }: LazyEditorOptions) {
  const [active, setActive] = useState(initialActive)
  const [ready, setReady] = useState(false)
  const [seenKey, setSeenKey] = useState(resetKey)
  const waiting = useRef(nothing())
  if (seenKey !== resetKey) {
    setSeenKey(resetKey)
    setActive(initialActive)
    setReady(false)
  }

  /** What waits, with changes to it. What waited for the editor of another subject is forgotten. */
  const wait = useCallback(
    (changes: Partial<Waiting> = {}): Waiting => {
      const held = waiting.current.key === resetKey ? waiting.current : nothing(resetKey)
      waiting.current = { ...held, ...changes }
      return held
    },
    [resetKey],
  )

  useEffect(() => void wait(), [wait])

  const focus = useCallback(() => {
    const { wantsFocus, target } = wait({ wantsFocus: false, target: undefined })
    const editor = editorRef.current
    if (!wantsFocus || !editor) return
    if (target?.anchor && editor.focusAtAnchor) editor.focusAtAnchor(target.anchor)
    else if (target && editor.focusAtCoords) editor.focusAtCoords(target)
    else editor.focus?.()
  }, [editorRef, wait])

  // After the drawing in which the editor came into sight, so that places in the window are places in its text.
  useEffect(() => {
    if (!ready) return
    focus()
    for (const file of wait({ files: [] }).files) editorRef.current?.uploadFile?.(file)
  }, [ready, focus, editorRef, wait])

  return {
    active,
    ready,
    activate: (target?: LazyEditorTarget) => {
      wait({ wantsFocus: true, target })
      setActive(true)
      if (ready) focus()
    },
    /** For a text that came from elsewhere: the focus stays where it is. */
    wake: useCallback(() => setActive(true), []),
    onReady: useCallback(() => setReady(true), []),
    /** For files that are dropped or attached, also before there is an editor. */
    uploadOrQueue: (files: readonly File[]) => {
      if (ready) for (const file of files) editorRef.current?.uploadFile?.(file)
      else {
        wait({ files: [...wait().files, ...files] })
        setActive(true)
      }
    },
  }
}
