/**
 * Maps a filename's last extension to an icon name, through a lookup built once from the
 * space-separated lists below.
 */
const extensions = {
  FileImage: 'avif bmp gif heic ico jpeg jpg png svg tif tiff webp',
  FileVideo: 'avi m4v mkv mov mp4 webm',
  FileMusic: 'aac flac m4a mp3 ogg opus wav',
  FileArchive: '7z bz2 gz rar tar tgz xz zip',
  FileSpreadsheet: 'csv numbers ods tsv xls xlsx',
  FileCode: 'c cpp cs css go h html java js json jsx kt php py rb rs sh sql swift toml ts tsx xml yaml yml',
  FileText: 'doc docx log md odt pages pdf rtf txt',
} as const

export type AttachmentIcon = keyof typeof extensions | 'Paperclip'

const iconByExtension = new Map(
  Object.entries(extensions).flatMap(([icon, names]) => names.split(' ').map((name) => [name, icon as AttachmentIcon])),
)

export function iconForAttachment(filename: string | null): AttachmentIcon {
  // Only the part after the last dot counts: "a.tar.GZ" gives "gz" and FileArchive. Null, "README"
  // and "a." have no extension and end as Paperclip.
  const extension = /\.([^.]+)$/.exec(filename ?? '')?.[1]?.toLowerCase()
  return iconByExtension.get(extension ?? '') ?? 'Paperclip'
}
