import { ImageSchema } from '../../schema/image.ts'
import { mediaView } from './component-view.ts'
import { ImageView } from './image-view.tsx'

export const ImageExtension = ImageSchema.extend({
  addAttributes() {
    return {
      ...this.parent?.(),
      src: {
        default: null,
        // The images of a text that is dragged from a page have temporary addresses, which anybody could open. The element around an
        // image has its permanent one.
        parseHTML: (image) => image.closest('[data-foreign]')?.getAttribute('data-src') ?? image.getAttribute('src'),
      },
    }
  },
  addNodeView: () => mediaView(ImageView),
})
