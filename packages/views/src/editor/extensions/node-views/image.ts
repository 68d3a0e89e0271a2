import { ReactNodeViewRenderer } from '@tiptap/react'
import { ImageSchema } from '../../schema/image.ts'
import { ImageView } from './image-view.tsx'

export const ImageExtension = ImageSchema.extend({ addNodeView: () => ReactNodeViewRenderer(ImageView) })
