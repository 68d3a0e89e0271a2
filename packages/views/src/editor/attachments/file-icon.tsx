import { fileExtension, getPreviewKind, type PreviewKind } from '@quorvel/core/attachments/preview-kind.ts'
import {
  File,
  FileArchive,
  FileCode,
  FileImage,
  FileMusic,
  FileSpreadsheet,
  FileText,
  FileVideo,
  type LucideIcon,
} from 'lucide-react'

const words = (text: string): ReadonlySet<string> => new Set(text.split(' '))
const spreadsheets = words('csv tsv xls xlsx ods numbers')
const archives = words('zip tar gz tgz bz2 xz 7z rar')
const documents = words('pdf md markdown txt rtf doc docx odt pages ppt pptx odp key xls xlsx ods numbers')

const iconByKind: Record<PreviewKind, LucideIcon> = {
  image: FileImage,
  video: FileVideo,
  audio: FileMusic,
  pdf: FileText,
  markdown: FileText,
  table: FileSpreadsheet,
  html: FileCode,
  structured: FileCode,
  text: FileCode,
}

/** Returns the icon for a file type. */
export function fileIcon(contentType: string, filename: string): LucideIcon {
  const extension = fileExtension(filename)
  if (spreadsheets.has(extension)) return FileSpreadsheet
  if (archives.has(extension)) return FileArchive
  const kind = getPreviewKind(contentType, filename)
  if (kind) return iconByKind[kind]
  return documents.has(extension) ? FileText : File
}

/** Whether the file type is a document. */
export function isDocumentFile(contentType: string, filename: string): boolean {
  const kind = getPreviewKind(contentType, filename)
  return kind === 'pdf' || kind === 'markdown' || documents.has(fileExtension(filename))
}

/** Returns the file type as a short label such as "PDF", or an empty string if the name has no extension. */
export const fileTypeLabel = (filename: string): string => fileExtension(filename).toUpperCase()
