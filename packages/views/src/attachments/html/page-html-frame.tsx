import { useCallback } from 'react'
import { CodeBlockIframe } from '../../rich-content/blocks/code-block-iframe.tsx'
import type { HtmlFrameProps } from './html-preview-body.tsx'
import { useHtmlPreviewScrollRestore } from './use-html-preview-scroll-restore.ts'

/** Renders an HTML file on its own page. When the user returns to the page, the scroll position is restored. */
export function PageHtmlFrame({ html, title, location }: HtmlFrameProps) {
  const { contentKey, buildSrcDoc, iframeRef, onLoad } = useHtmlPreviewScrollRestore(html)
  const { withAddress, frameKey, frameRef } = location
  const attach = useCallback(
    (element: HTMLIFrameElement | null) => {
      void frameRef(element)
      return iframeRef(element)
    },
    [frameRef, iframeRef],
  )
  return (
    <CodeBlockIframe
      key={`${contentKey}:${frameKey}`}
      ref={attach}
      content={withAddress(buildSrcDoc(html))}
      title={title}
      onLoad={onLoad}
      className="size-full border-0 bg-white"
    />
  )
}
