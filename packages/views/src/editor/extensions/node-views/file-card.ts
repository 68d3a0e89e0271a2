import { FileCardSchema } from '../../schema/file-card.ts'
import { mediaView } from './component-view.ts'
import { FileCardView } from './file-card-view.tsx'

export const FileCardExtension = FileCardSchema.extend({ addNodeView: () => mediaView(FileCardView) })
