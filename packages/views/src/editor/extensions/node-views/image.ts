import { ImageSchema } from '../../schema/image.ts'

// placeholder: a picture with its upload, preview and delete
export const ImageExtension = ImageSchema
