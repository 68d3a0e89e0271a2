import { diffTraceLines } from '../../../runs/transcript/diff-trace-lines.ts'

export interface ComparedLine {
  text: string
  isChanged: boolean
}

/**
 * A row of the comparison, with a line of each version. A side is undefined if that version has no corresponding line.
 */
export interface ComparedRow {
  server?: ComparedLine
  local?: ComparedLine
}

const toLines = (text: string) => text.split(/\r\n?|\n/)

/** Aligns two versions of a text, with changed lines next to each other. */
export function revisionConflictRows(serverValue: string, localValue: string): ComparedRow[] {
  const rows: ComparedRow[] = []
  let [removed, added]: [string[], string[]] = [[], []]
  const flush = () => {
    for (let at = 0; at < Math.max(removed.length, added.length); at++)
      rows.push({
        ...(at < removed.length && { server: { text: removed[at]!, isChanged: true } }),
        ...(at < added.length && { local: { text: added[at]!, isChanged: true } }),
      })
    removed = []
    added = []
  }
  for (const { kind, text } of diffTraceLines(toLines(serverValue), toLines(localValue))) {
    if (kind === 'remove') removed.push(text)
    else if (kind === 'add') added.push(text)
    else {
      flush()
      const same = { text, isChanged: false }
      rows.push({ server: same, local: same })
    }
  }
  flush()
  return rows
}
