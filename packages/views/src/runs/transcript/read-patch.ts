import { isRecord } from '@quorvel/core/lib/is-record.ts'
import type { DiffLine } from './diff-trace-lines.ts'

/** One file of a patch call. */
export interface PatchFile {
  path: string
  /** "add", "delete", "update" or another word that the agent's program uses. */
  changeKind?: string
  movePath?: string
  /** Set if the recorded change of this file is incomplete. */
  truncated?: true
  body: { kind: 'diff'; lines: DiffLine[] } | { kind: 'file'; text: string; lineCount: number } | { kind: 'none' }
}

/** Splits a text into lines. A final line break doesn't start another line. */
export function toLines(text: string): string[] {
  const lines = text.split('\n')
  if (lines.at(-1) === '') lines.pop()
  return lines
}

/** Shortens a path to the file and its folder. */
export function shortenTracePath(path: string): string {
  const parts = path.split(/[/\\]/).filter(Boolean)
  return parts.length > 2 ? `…/${parts.slice(-2).join('/')}` : path
}

const fileHeader = /^(?:diff --git|index |--- |\+\+\+ )|^(?:---|\+\+\+)$/
const kinds: Partial<Record<string, DiffLine['kind']>> = { '+': 'add', '-': 'remove', ' ': 'context' }

/** Parses the unified diff of one file. */
export function parseUnifiedDiff(diff: string): DiffLine[] {
  const rows = diff.split('\n')
  if (rows.at(-1) === '') rows.pop()
  let isInHunk = false
  return rows.flatMap((row): DiffLine[] => {
    if (row.startsWith('@@')) {
      isInHunk = true
      return [{ kind: 'gap', text: row }]
    }
    // "\ No newline at end of file" isn't a line of the file.
    if (row.startsWith('\\') || (!isInHunk && fileHeader.test(row))) return []
    const kind = kinds[row.charAt(0)]
    return [kind ? { kind, text: row.slice(1) } : { kind: 'context', text: row }]
  })
}

const filled = (value: unknown) => (typeof value === 'string' && value !== '' ? value : undefined)

function readBody({ diff, content, kind }: Record<string, unknown>): PatchFile['body'] {
  if (filled(diff)) return { kind: 'diff', lines: parseUnifiedDiff(diff as string) }
  if (typeof content !== 'string') return { kind: 'none' }
  const lines = toLines(content)
  return kind === 'delete'
    ? { kind: 'diff', lines: lines.map((text) => ({ kind: 'remove', text })) }
    : { kind: 'file', text: content, lineCount: lines.length }
}

/** The files of a patch call. Undefined if the input isn't a patch. */
export function readPatchChanges(input: Record<string, unknown>): PatchFile[] | undefined {
  const { changes } = input
  if (!Array.isArray(changes)) return undefined
  const files = changes.flatMap((change: unknown): PatchFile[] => {
    const path = isRecord(change) && filled(change['path'])
    if (!isRecord(change) || !path) return []
    const [changeKind, movePath] = [filled(change['kind']), filled(change['move_path'])]
    return [
      {
        path,
        ...(changeKind && { changeKind }),
        ...(movePath && { movePath }),
        ...(change['truncated'] === true && { truncated: true }),
        body: readBody(change),
      },
    ]
  })
  return files.length > 0 ? files : undefined
}

export interface PatchSummaryLabels {
  /** Returns the text for a patch of several files. */
  morePaths?: (path: string, extraCount: number) => string
}

/** The first file and the number of further ones. Empty if the input isn't a patch. */
export function readPatchSummary(
  input: Record<string, unknown> | undefined,
  { morePaths = (path, extraCount) => `${path} +${extraCount} more` }: PatchSummaryLabels = {},
): string {
  const [first, ...others] = (input && readPatchChanges(input)) ?? []
  if (!first) return ''
  const head = shortenTracePath(first.path)
  return others.length > 0 ? morePaths(head, others.length) : head
}
