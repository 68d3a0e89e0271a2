import { cn } from '@quorvel/core/lib/cn.ts'
import { useMemo } from 'react'
import { CodeBlockIframe } from '../../rich-content/blocks/code-block-iframe.tsx'
import { withFragmentNavShim } from '../../rich-content/blocks/fragment-nav-shim.ts'
import type { HtmlPreviewLocation } from './use-html-preview-location.ts'

export interface HtmlFrameProps {
  html: string
  /** The file's name. */
  title: string
  location: HtmlPreviewLocation
}

interface HtmlPreviewBodyProps extends HtmlFrameProps {
  /** For the frame's height. */
  className?: string
  iframeClassName?: string
}

/** An HTML file as the page that it makes. */
export function HtmlPreviewBody({ html, title, location, className, iframeClassName }: HtmlPreviewBodyProps) {
  const { withAddress, frameKey, frameRef } = location
  const content = useMemo(() => withAddress(withFragmentNavShim(html)), [withAddress, html])
  return (
    <CodeBlockIframe
      key={frameKey}
      ref={frameRef}
      content={content}
      title={title}
      className={cn('size-full border-0 bg-white', className, iframeClassName)}
    />
  )
}
