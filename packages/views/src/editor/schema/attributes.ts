/**
 * What the system's own nodes carry. The nodes' names are `image`, `fileCard`, `mention`, `slashCommand`, `blockMath`,
 * `inlineMath`, `codeBlock`; those of the framework's nodes are `doc`, `paragraph`, `text`, `heading`, `blockquote`,
 * `bulletList`, `orderedList`, `listItem`, `taskList`, `taskItem`, `horizontalRule`, `hardBreak`, `table`, `tableRow`,
 * `tableHeader`, `tableCell`. Marks: `bold`, `italic`, `strike`, `code`, `link`, `highlight`.
 */

/** While a file uploads its node writes no Markdown, and is found again by `uploadId`, never by its position. */
export interface UploadingAttributes {
  uploading: boolean
  uploadId: string | null
}

export interface ImageAttributes extends UploadingAttributes {
  /** The picture's address; one that only this page knows while it uploads. */
  src: string | null
  /** The file's name. */
  alt: string | null
  /** Its own size in pixels, where that is known. */
  width: number | null
  height: number | null
}

export interface FileCardAttributes extends UploadingAttributes {
  /** Empty while the file uploads. */
  href: string
  filename: string
  /** In bytes. */
  fileSize: number
}

/** Other types than these can stand in stored text, and are kept. */
export type MentionType = 'member' | 'agent' | 'squad' | 'all' | 'issue' | 'project' | 'doc'

export interface MentionAttributes {
  id: string | null
  label: string | null
  type: MentionType | (string & {})
}

export interface SlashCommandAttributes {
  id: string | null
  label: string | null
}

export interface MathAttributes {
  expression: string
}

export interface CodeBlockAttributes {
  language: string | null
  /** What follows the language on the fence's line, as it was written. */
  meta: string | null
}
