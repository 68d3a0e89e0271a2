import { ImageSchema } from '../../schema/image.ts'
import { mediaView } from './component-view.ts'
import { ImageView } from './image-view.tsx'

export const ImageExtension = ImageSchema.extend({ addNodeView: () => mediaView(ImageView) })
