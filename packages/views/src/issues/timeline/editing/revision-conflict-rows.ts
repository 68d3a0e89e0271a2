import { diffTraceLines } from '../../../runs/transcript/diff-trace-lines.ts'

export interface ComparedLine {
  text: string
  isChanged: boolean
}

/** One line of the comparison. A side without a line there is absent. */
export interface ComparedRow {
  server?: ComparedLine
  local?: ComparedLine
}

const toLines = (text: string) => text.split(/\r\n?|\n/)

/** Sets two versions of a text side by side, so that what was changed stands beside what it became. */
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
