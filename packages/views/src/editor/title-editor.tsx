import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useImperativeHandle, useLayoutEffect, useRef, useState, type Ref } from 'react'
import type { Point } from './content-editor-handle.ts'
import './editor.css'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { TitleSession } from './title/title-session.ts'

export interface TitleEditorProps {
  /** The title, followed while nobody writes. */
  defaultValue?: string
  placeholder?: string
  className?: string
  autoFocus?: boolean
  /** An emptied title comes back when the focus leaves. */
  isRequired?: boolean
  /** Run by Enter, before the focus leaves. */
  onSubmit?: () => void
  /** Run by the keys that send, unless those are Enter alone. Whether there is such an action holds for the editor's life. */
  onSubmitShortcut?: () => void
  /** Titles are told as they stand; trim them before saving. */
  onBlur?: (title: string) => void
  onChange?: (title: string) => void
  onReady?: () => void
}

export interface TitleEditorHandle {
  getText: () => string
  focus: () => void
  focusAtCoords: (point: Point) => void
}

/** One line of plain text that is written in place: the title of an issue or a project. */
export function TitleEditor({ ref, ...props }: TitleEditorProps & { ref?: Ref<TitleEditorHandle> }) {
  const { defaultValue = '', placeholder, className } = props
  const { t } = useT('editor')
  const label = placeholder || t(($) => $.title_editor.title_aria_label)
  const host = useLatest(props)
  const [session] = useState(() => new TitleSession(host))
  const place = useRef<HTMLDivElement>(null)

  useImperativeHandle(ref, () => session, [session])
  // Before the paint: a title is never seen missing.
  useLayoutEffect(() => session.follow(defaultValue), [session, defaultValue])
  useLayoutEffect(() => session.name(label), [session, label])
  useLayoutEffect(() => {
    session.start(place.current!)
    return () => session.end()
  }, [session])

  return <div ref={place} className={cn('cursor-text', className)} />
}

/** A title as its editor draws it, for the moment before there is one. */
export const TitleText = ({ title, className }: { title: string; className?: string }) => (
  <div className={cn('cursor-text', className)}>
    <p className="ProseMirror">{title}</p>
  </div>
)
