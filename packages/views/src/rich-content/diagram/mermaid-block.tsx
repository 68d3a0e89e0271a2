/*
 * Shows a chart in a dynamic block and holds the state that the block shares with the diagram in
 * it. The diagram reports a failed drawing through setError, which gives the block its message and
 * takes away its full-screen action. Otherwise that action opens the viewer.
 */
import { useRef, useState } from 'react'
import type { DynamicBlockEditing } from '../blocks/dynamic-block-props.ts'
import { DynamicBlock } from '../blocks/dynamic-block.tsx'
import { useValueWhileVisible } from '../blocks/use-value-while-visible.ts'
import { MermaidDiagram } from './mermaid-diagram.tsx'

interface MermaidBlockProps {
  chart: string
  title?: string | undefined
  editing?: DynamicBlockEditing | undefined
}

export function MermaidBlock({ chart, title, editing }: MermaidBlockProps) {
  const [viewerOpen, setViewerOpen] = useState(false)
  // Undefined means that there is no error. An empty message still counts as one.
  const [error, setError] = useState<string>()
  const fullscreenButton = useRef<HTMLButtonElement>(null)
  // In the editor, the diagram counts as visible in the preview or while the viewer is open.
  const shown = useValueWhileVisible(chart, !editing || editing.view === 'preview' || viewerOpen)
  return (
    <DynamicBlock
      kind="mermaid"
      title={title}
      source={chart}
      error={error === undefined ? undefined : { message: error }}
      onFullscreen={error === undefined ? () => setViewerOpen(true) : undefined}
      fullscreenButtonRef={fullscreenButton}
      editing={editing}
      preview={() => (
        <MermaidDiagram
          chart={shown}
          frame={{
            viewerOpen,
            onViewerOpenChange: setViewerOpen,
            onErrorChange: setError,
            finalFocusRef: fullscreenButton,
          }}
        />
      )}
    />
  )
}
