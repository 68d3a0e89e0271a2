import { FileCardSchema } from '../../schema/file-card.ts'

// placeholder: a file as a card with preview, download and delete
export const FileCardExtension = FileCardSchema
