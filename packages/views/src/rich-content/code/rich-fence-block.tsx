import { memo, useMemo } from 'react'
import { expectedBodyHeight } from '../blocks/html/html-block-body.tsx'
import { HtmlBlockPreview } from '../blocks/html/html-block-preview.tsx'
import { DYNAMIC_BLOCK_COLLAPSE_AT_PX } from '../blocks/collapsible-body.tsx'
import type { DynamicBlockKind } from '../blocks/dynamic-block-props.ts'
import { DIAGRAM_PADDING_Y_PX, previewHeightOf, readCachedLayout } from '../diagram/diagram-layout.ts'
import { MermaidBlock } from '../diagram/mermaid-block.tsx'
import { LazyRichBlock } from './lazy-rich-block.tsx'

interface RichFenceBlockProps {
  language: DynamicBlockKind
  body: string
  title?: string | undefined
}

/** The height of the title bar and borders. */
const FRAME_HEIGHT_PX = 42
const UNKNOWN_DIAGRAM_HEIGHT_PX = 280

/** Returns the last height of a block with the same source, or an estimate. */
function useReservedHeightPx(language: DynamicBlockKind, body: string): number {
  return useMemo(() => {
    const layout = language === 'mermaid' ? readCachedLayout(body) : undefined
    const diagramHeight = layout ? previewHeightOf(layout) + DIAGRAM_PADDING_Y_PX : UNKNOWN_DIAGRAM_HEIGHT_PX
    const bodyHeight = language === 'html' ? expectedBodyHeight(body) : diagramHeight
    return FRAME_HEIGHT_PX + Math.min(bodyHeight, DYNAMIC_BLOCK_COLLAPSE_AT_PX)
  }, [language, body])
}

const HtmlFence = memo(HtmlBlockPreview)
const DiagramFence = memo(MermaidBlock)

/** A complete fence of HTML or Mermaid code, shown as a preview. */
export function RichFenceBlock({ language, body, title }: RichFenceBlockProps) {
  return (
    <LazyRichBlock
      reservedHeightPx={useReservedHeightPx(language, body)}
      sourceKey={body}
      language={language}
      title={title}
    >
      {language === 'html' ? <HtmlFence html={body} title={title} /> : <DiagramFence chart={body} title={title} />}
    </LazyRichBlock>
  )
}
