import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useOnClosed } from '@quorvel/ui/hooks/use-on-closed.ts'
import { useImperativeHandle, useLayoutEffect, useRef, useState, type Ref } from 'react'
import type { Point } from './content-editor-handle.ts'
import './editor.css'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { TitleSession } from './title/title-session.ts'

export interface TitleEditorProps {
  /** The title. Changes are applied while the user isn't editing. */
  defaultValue?: string
  placeholder?: string
  className?: string
  autoFocus?: boolean
  /** Restores an empty title when the editor loses the focus. */
  isRequired?: boolean
  /** Called on Enter, before the editor loses the focus. */
  onSubmit?: () => void
  /** Called on the submit shortcut, unless that is plain Enter. Must be either set or omitted for the editor's whole lifetime. */
  onSubmitShortcut?: () => void
  /** Called with the untrimmed title. */
  onBlur?: (title: string) => void
  onChange?: (title: string) => void
  onReady?: () => void
}

export interface TitleEditorHandle {
  getText: () => string
  focus: () => void
  focusAtCoords: (point: Point) => void
}

/** An editor for the title of an issue or project: a single line of plain text. */
export function TitleEditor({ ref, ...props }: TitleEditorProps & { ref?: Ref<TitleEditorHandle> }) {
  const { defaultValue = '', placeholder, className } = props
  const { t } = useT('editor')
  const label = placeholder || t(($) => $.title_editor.title_aria_label)
  const host = useLatest(props)
  const [session] = useState(() => new TitleSession(host))
  const place = useRef<HTMLDivElement>(null)

  useImperativeHandle(ref, () => session, [session])
  // A layout effect, so that the title is visible in the first paint.
  useLayoutEffect(() => session.follow(defaultValue), [session, defaultValue])
  useLayoutEffect(() => session.name(label), [session, label])
  useLayoutEffect(() => {
    session.start(place.current!)
    return session.reportEdit
  }, [session])
  useOnClosed(() => session.end())

  return <div ref={place} className={cn('cursor-text text-left', className)} />
}

/** Shows a title in the same style until its editor has mounted. */
export const TitleText = ({ title, className }: { title: string; className?: string }) => (
  <div className={cn('cursor-text text-left', className)}>
    <p dir="auto" className="ProseMirror">
      {title}
    </p>
  </div>
)
