import { useRef, useState, type CSSProperties, type Ref } from 'react'

/** It replaces its content with the text that it is sent; see there for why a frame can't be given the text directly. */
const HOST_PAGE = '/framed-document.html'

export interface CodeBlockIframeProps {
  /** A whole HTML document. Another text loads a new frame. */
  content: string
  /** The accessible name. */
  title: string
  className?: string
  style?: CSSProperties
  /** The document has loaded. */
  onLoad?: () => void
  ref?: Ref<HTMLIFrameElement>
}

/** Runs a foreign HTML document, with its scripts, but without any access to the application's page, storage or cookies. */
export function CodeBlockIframe({ content, title, className, style, onLoad, ref }: CodeBlockIframeProps) {
  const [shown, setShown] = useState({ content, version: 0 })
  if (shown.content !== content) setShown({ content, version: shown.version + 1 })
  /** Whoever has received the text. */
  const receiver = useRef<Window | null>(null)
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
        // Once only: a document that has gone on to a foreign site loads again, and that site must not be given the text. A frame that
        // was moved within the page starts over in a new window.
        if (contentWindow === receiver.current) onLoad?.()
        else {
          receiver.current = contentWindow
          contentWindow?.postMessage(content, '*')
        }
      }}
    />
  )
}
