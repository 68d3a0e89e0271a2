import { Extension } from '@tiptap/core'

// placeholder: dashes, quotes and arrows that form while typing
export const TypographyExtension = Extension.create({ name: 'typography' })
