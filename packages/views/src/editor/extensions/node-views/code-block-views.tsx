import { useDebounced } from '@quorvel/core/lib/use-debounced.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { CopyCheckIcon } from '@quorvel/ui/components/copy-check-icon.tsx'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { useCopyFeedback } from '@quorvel/ui/hooks/use-copy-feedback.ts'
import type { EditorEvents } from '@tiptap/core'
import { NodeSelection } from '@tiptap/pm/state'
import { NodeViewWrapper, useReactNodeView, type ReactNodeViewProps } from '@tiptap/react'
import { useCallback, useEffect, useRef, useState } from 'react'
import type { DynamicBlockEditing, DynamicBlockViewName } from '../../../rich-content/blocks/dynamic-block-props.ts'
import { parseFenceTitle, withFenceTitle } from '../../../rich-content/blocks/fence-title.ts'
import { HtmlBlockPreview } from '../../../rich-content/blocks/html/html-block-preview.tsx'
import { MermaidBlock } from '../../../rich-content/diagram/mermaid-block.tsx'
import type { CodeBlockAttributes } from '../../schema/attributes.ts'
import { OPEN_BLOCK_SOURCE_META } from '../code-block/previewed-block.ts'

const PREVIEW_DEBOUNCE_MS = 300

/** The element into which the editor renders the code. */
function EditableCode() {
  const { nodeViewContentRef } = useReactNodeView()
  return <pre ref={nodeViewContentRef} spellCheck={false} data-node-view-content="" />
}

/** A code block while it is being edited. The editor adds the highlighting. */
export function PlainCodeBlockView({ node }: ReactNodeViewProps) {
  const { t } = useT('editor')
  const { copied, copy } = useCopyFeedback()
  const { language } = node.attrs as CodeBlockAttributes
  const label = t(($) => $.code_block.copy_code)
  return (
    <NodeViewWrapper className="group/code relative">
      {/* Hidden while text is being selected, because it covers the end of the first line. */}
      <div
        contentEditable={false}
        className="absolute top-1 right-1 z-1 flex items-center gap-1 rounded-button-sm bg-surface-sunken pl-2 opacity-0 select-none group-focus-within/code:opacity-100 group-hover/code:opacity-100 in-active:not-active:invisible"
      >
        {language && <span className="text-caption text-muted-foreground">{language}</span>}
        <DeferredTooltip
          openOnFocus
          content={label}
          trigger={
            <Button
              variant="ghost"
              size="icon-sm"
              aria-label={label}
              onClick={() => {
                if (node.textContent) void copy(node.textContent)
              }}
            >
              <CopyCheckIcon copied={copied} />
            </Button>
          }
        />
      </div>
      <EditableCode />
    </NodeViewWrapper>
  )
}

/** An HTML or Mermaid block, which shows a preview or its code. */
export function DynamicCodeBlockView({ node, editor, getPos, selected, updateAttributes }: ReactNodeViewProps) {
  const { language, meta } = node.attrs as CodeBlockAttributes
  const source = node.textContent
  const [view, setView] = useState<DynamicBlockViewName>(() => (source.trim() ? 'preview' : 'source'))
  const preview = useDebounced(source, PREVIEW_DEBOUNCE_MS)

  /** A ref, because the selection is checked before the component has re-rendered. */
  const shown = useRef(view)
  const show = useCallback((next: DynamicBlockViewName) => {
    shown.current = next
    setView(next)
  }, [])

  useEffect(() => {
    /** If the caret is in the hidden code, selects the whole block instead. */
    const containSelection = () => {
      const position = editor.isDestroyed ? undefined : getPos()
      if (shown.current !== 'preview' || position === undefined) return
      const { doc, selection, tr } = editor.state
      const end = position + (doc.nodeAt(position)?.nodeSize ?? 0)
      if (selection instanceof NodeSelection || selection.from <= position || selection.to >= end) return
      editor.view.dispatch(tr.setSelection(NodeSelection.create(doc, position)))
    }
    const afterUpdate = () => queueMicrotask(containSelection)
    const openSource = ({ transaction }: EditorEvents['transaction']) => {
      const position = transaction.getMeta(OPEN_BLOCK_SOURCE_META) as number | undefined
      if (position !== undefined && position === getPos()) show('source')
    }
    if (view === 'preview') afterUpdate()
    editor.on('transaction', openSource)
    editor.on('selectionUpdate', afterUpdate)
    return () => {
      editor.off('transaction', openSource)
      editor.off('selectionUpdate', afterUpdate)
    }
  }, [editor, getPos, show, view])

  const editing: DynamicBlockEditing = {
    source: <EditableCode />,
    view,
    onViewChange: show,
    onTitleChange: editor.isEditable ? (title) => updateAttributes({ meta: withFenceTitle(meta, title) }) : undefined,
    selected,
  }
  const title = parseFenceTitle(meta)
  return (
    <NodeViewWrapper data-dynamic-code-block="">
      {language === 'mermaid' ? (
        <MermaidBlock chart={preview} title={title} editing={editing} />
      ) : (
        <HtmlBlockPreview html={preview} title={title} editing={editing} />
      )}
    </NodeViewWrapper>
  )
}
