import { NodeViewWrapper, type ReactNodeViewProps } from '@tiptap/react'
import { Attachment } from '../../attachments/attachment.tsx'
import type { ImageAttributes } from '../../schema/attributes.ts'
import { deleteAttachment } from './component-view.ts'

export function ImageView(props: ReactNodeViewProps) {
  const { node, editor, selected } = props
  const { src, alt, uploading, width, height } = node.attrs as ImageAttributes
  return (
    <NodeViewWrapper>
      <Attachment
        attachment={{
          kind: 'url',
          forceKind: 'image',
          url: src ?? '',
          filename: alt ?? '',
          uploading,
          ...(width && height && { width, height }),
        }}
        editable={editor.isEditable}
        selected={selected}
        onDelete={() => deleteAttachment(props)}
      />
    </NodeViewWrapper>
  )
}
