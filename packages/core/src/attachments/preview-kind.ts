/** How the attachment viewer shows a file. Undefined if it has no preview. */
export type PreviewKind = 'pdf' | 'video' | 'audio' | 'image' | 'markdown' | 'html' | 'table' | 'structured' | 'text'

export type StructuredFormat = 'json' | 'jsonl' | 'yaml'

/** Kinds whose text is fetched through the server, which needs the attachment's id. */
export const TEXT_BACKED_KINDS: ReadonlySet<PreviewKind> = new Set(['markdown', 'html', 'table', 'structured', 'text'])

const words = (text: string): ReadonlySet<string> => new Set(text.split(/\s+/))

const videoExtensions = words('mp4 m4v webm mov ogv mkv avi')
const audioExtensions = words('mp3 wav m4a aac flac ogg oga opus weba')
// Only formats that the browser can display. Other images are offered as a download.
const imageExtensions = words('apng avif bmp gif ico jfif jpeg jpg png svg webp')
const imageTypes = words(
  'image/apng image/avif image/bmp image/gif image/jpeg image/jpg image/png image/svg+xml image/webp image/x-icon image/vnd.microsoft.icon',
)
const textTypes =
  words(`application/json application/ld+json application/jsonl application/x-ndjson application/x-jsonlines
  application/yaml application/x-yaml application/xml application/xhtml+xml application/javascript application/x-javascript
  application/typescript application/x-typescript application/x-sh application/x-shellscript application/toml application/sql
  application/x-sql application/graphql application/x-httpd-php application/csv`)
const textExtensions =
  words(`txt text log md markdown mdx html htm xhtml csv tsv json jsonl ndjson geojson webmanifest yaml yml
  toml ini cfg conf properties env xml xsl plist svelte vue astro css scss sass less js cjs mjs jsx ts cts mts tsx py pyi rb php
  pl pm lua r go rs c h cc cpp cxx hpp hh m mm cs fs java kt kts scala groovy gradle swift dart ex exs erl hs clj sql graphql gql
  proto sh bash zsh fish ps1 bat cmd diff patch tex bib srt vtt ics tf hcl nix lock mmd adoc rst`)
const textFileNames =
  words(`dockerfile makefile rakefile gemfile procfile jenkinsfile vagrantfile license licence readme changelog
  authors notice codeowners .gitignore .gitattributes .dockerignore .editorconfig .env .npmrc .prettierrc .eslintrc .bashrc .zshrc`)
const tableTypes = words('text/csv application/csv text/tab-separated-values text/tsv')

const formatByExtension: Record<string, StructuredFormat> = {
  json: 'json',
  geojson: 'json',
  webmanifest: 'json',
  jsonl: 'jsonl',
  ndjson: 'jsonl',
  yaml: 'yaml',
  yml: 'yaml',
}
const formatByType: Record<string, StructuredFormat> = {
  'application/json': 'json',
  'application/ld+json': 'json',
  'text/json': 'json',
  'application/jsonl': 'jsonl',
  'application/x-ndjson': 'jsonl',
  'application/x-jsonlines': 'jsonl',
  'application/yaml': 'yaml',
  'application/x-yaml': 'yaml',
  'text/yaml': 'yaml',
  'text/x-yaml': 'yaml',
}

const baseNameOf = (filename: string) => filename.slice(filename.search(/[^/\\]*$/)).toLowerCase()

/** Returns the extension in lower case, without the dot. Returns an empty string for dot files such as ".env". */
export function fileExtension(filename: string): string {
  const name = baseNameOf(filename)
  const dot = name.lastIndexOf('.')
  return dot > 0 ? name.slice(dot + 1) : ''
}

/** Removes parameters such as a charset from a content type. */
export const normalizeContentType = (contentType: string): string => contentType.split(';')[0]!.trim().toLowerCase()

/**
 * Returns the data format of a file. The extension has priority over the type, because servers and browsers often
 * report JSON Lines as plain JSON.
 */
export const structuredFormat = (contentType: string, filename: string): StructuredFormat | undefined =>
  formatByExtension[fileExtension(filename)] ?? formatByType[normalizeContentType(contentType)]

export function isTextLike(contentType: string, filename: string): boolean {
  const type = normalizeContentType(contentType)
  return (
    type.startsWith('text/') ||
    textTypes.has(type) ||
    textExtensions.has(fileExtension(filename)) ||
    textFileNames.has(baseNameOf(filename))
  )
}

// macOS and Windows report TypeScript files as MPEG transport streams, which have the same extensions. The viewer can't
// play those.
const typeScriptExtensions = words('ts mts cts')

/** Classifies a file for the viewer, cards, icons and galleries. */
export function getPreviewKind(contentType: string, filename: string): PreviewKind | undefined {
  const extension = fileExtension(filename)
  const reportedType = normalizeContentType(contentType)
  const type = reportedType.startsWith('video/') && typeScriptExtensions.has(extension) ? '' : reportedType
  if (type === 'application/pdf' || extension === 'pdf') return 'pdf'
  if (type.startsWith('video/') || videoExtensions.has(extension)) return 'video'
  if (type.startsWith('audio/') || audioExtensions.has(extension)) return 'audio'
  if (imageTypes.has(type) || imageExtensions.has(extension)) return 'image'
  if (!isTextLike(type, filename)) return undefined
  if (type === 'text/markdown' || extension === 'md' || extension === 'markdown') return 'markdown'
  if (type === 'text/html' || extension === 'html' || extension === 'htm') return 'html'
  if (tableTypes.has(type) || extension === 'csv' || extension === 'tsv') return 'table'
  return structuredFormat(type, filename) ? 'structured' : 'text'
}

/** Whether the viewer can show a file. `hasRecord` tells whether the attachment's id is known. */
export const canOpenPreview = (kind: PreviewKind | undefined, hasRecord: boolean): boolean =>
  kind !== undefined && (hasRecord || !TEXT_BACKED_KINDS.has(kind))
