/**
 * The attributes of the nodes that this application adds to the schema: `image`, `fileCard`, `mention`, `slashCommand`, `blockMath`,
 * `inlineMath` and `codeBlock`. Tiptap defines the others: `doc`, `paragraph`, `text`, `heading`, `blockquote`, `bulletList`,
 * `orderedList`, `listItem`, `taskList`, `taskItem`, `horizontalRule`, `hardBreak`, `table`, `tableRow`, `tableHeader` and `tableCell`. The
 * marks are `bold`, `italic`, `strike`, `code`, `link` and `highlight`.
 */

/**
 * While a file is uploading, its node isn't included in the Markdown. It is identified by `uploadId`, because its
 * position can change.
 */
export interface UploadingAttributes {
  uploading: boolean
  uploadId: string | null
}

export interface ImageAttributes extends UploadingAttributes {
  /** The image's URL. While it is uploading, an object URL of this page. */
  src: string | null
  /** The file name. */
  alt: string | null
  /** The image's own size in pixels, if known. */
  width: number | null
  height: number | null
}

export interface FileCardAttributes extends UploadingAttributes {
  /** Empty while the file is uploading. */
  href: string
  filename: string
  /** The size in bytes. */
  fileSize: number
}

/** Stored texts can contain other types, which are kept. */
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

export interface CodeBlockAttributes {
  language: string | null
  /** The rest of the fence's first line after the language, unchanged. */
  meta: string | null
}
