import { NodeViewWrapper, type ReactNodeViewProps } from '@tiptap/react'
import { Attachment } from '../../attachments/attachment.tsx'
import type { FileCardAttributes } from '../../schema/attributes.ts'
import { deleteAttachment } from './component-view.ts'

export function FileCardView(props: ReactNodeViewProps) {
  const { node, editor } = props
  const { href, filename, uploading } = node.attrs as FileCardAttributes
  return (
    <NodeViewWrapper>
      <div contentEditable={false}>
        <Attachment
          attachment={{ kind: 'url', url: href || '', filename: filename || '', uploading }}
          editable={editor.isEditable}
          onDelete={() => deleteAttachment(props)}
        />
      </div>
    </NodeViewWrapper>
  )
}
