import { CodeBlockSchema } from '../../schema/code-block.ts'

// placeholder: colours in code, and the keys around blocks that show a preview
export const CodeBlockExtension = CodeBlockSchema
