import { useT } from '@quorvel/core/lib/use-t.ts'
import { useRef, useState, type CSSProperties, type Ref } from 'react'
import { flushSync } from 'react-dom'
import { sendDocument } from './frame-messages.ts'

/**
 * This page replaces its content with the document that it receives. Its source explains why the document can't be
 * set directly.
 */
const HOST_PAGE = '/framed-document.html'

export interface CodeBlockIframeProps {
  /** A complete HTML document. A change loads a new frame. */
  content: string
  /** The accessible name. */
  title: string
  className?: string
  style?: CSSProperties
  /** Called when the document has loaded. */
  onLoad?: () => void
  ref?: Ref<HTMLIFrameElement>
}

/** Runs an untrusted HTML document with its scripts, but without access to the application's page, storage or cookies. */
export function CodeBlockIframe({ content, title, className, style, onLoad, ref }: CodeBlockIframeProps) {
  const { t } = useT('editor')
  const [shown, setShown] = useState({ content, version: 0, isRemoved: false })
  if (shown.content !== content) setShown({ content, version: shown.version + 1, isRemoved: false })
  /** The window that has received the document. */
  const receiver = useRef<Window | null>(null)
  const remove = () => {
    flushSync(() => setShown((last) => ({ ...last, isRemoved: true })))
    onLoad?.()
  }
  if (shown.isRemoved)
    return (
      <p className="p-4 text-label text-muted-foreground" style={style}>
        {t(($) => $.dynamic_block.error_html)}
      </p>
    )
  return (
    <iframe
      key={shown.version}
      ref={ref}
      src={HOST_PAGE}
      sandbox="allow-scripts"
      title={title}
      className={className}
      style={style}
      onLoad={({ currentTarget: { contentWindow } }) => {
        // Sends the document only once per window. If it navigates to another site, the frame loads again, and that site must
        // not receive the document. A frame that was moved in the DOM gets a new window and starts again.
        if (contentWindow === receiver.current) onLoad?.()
        else {
          receiver.current = contentWindow
          if (contentWindow) sendDocument(contentWindow, content, remove)
        }
      }}
    />
  )
}
