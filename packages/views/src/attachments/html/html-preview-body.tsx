import { cn } from '@quorvel/core/lib/cn.ts'
import { useMemo } from 'react'
import { CodeBlockIframe } from '../../rich-content/blocks/code-block-iframe.tsx'
import { withFragmentNavShim } from '../../rich-content/blocks/fragment-nav-shim.ts'
import type { HtmlPreviewLocation } from './use-html-preview-location.ts'

export interface HtmlFrameProps {
  html: string
  /** The name of the HTML file, used as the frame's accessible name. */
  title: string
  location: HtmlPreviewLocation
}

interface HtmlPreviewBodyProps extends HtmlFrameProps {
  /** Additional class names, for example for the frame's height. */
  className?: string
  iframeClassName?: string
}

/** Renders an HTML file in a frame. */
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
