import { ReactNodeViewRenderer } from '@tiptap/react'
import { FileCardSchema } from '../../schema/file-card.ts'
import { FileCardView } from './file-card-view.tsx'

export const FileCardExtension = FileCardSchema.extend({ addNodeView: () => ReactNodeViewRenderer(FileCardView) })
