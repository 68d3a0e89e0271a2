import { NodeViewWrapper, type ReactNodeViewProps } from '@tiptap/react'
import { Attachment } from '../../attachments/attachment.tsx'
import type { FileCardAttributes } from '../../schema/attributes.ts'

export function FileCardView({ node, editor, deleteNode }: ReactNodeViewProps) {
  const { href, filename, uploading } = node.attrs as FileCardAttributes
  return (
    <NodeViewWrapper data-type="fileCard">
      <div contentEditable={false}>
        <Attachment
          attachment={{ kind: 'url', url: href || '', filename: filename || '', uploading }}
          editable={editor.isEditable}
          onDelete={deleteNode}
        />
      </div>
    </NodeViewWrapper>
  )
}
