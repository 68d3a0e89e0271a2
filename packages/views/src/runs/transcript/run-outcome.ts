import { isCallStep, type CallStep, type MessageStep } from './build-steps.ts'
import type { DiffLine } from './diff-trace-lines.ts'
import { traceEventDetail } from './trace-event-detail.ts'

/** Changes and commands of a run. */
export interface RunOutcome {
  /** Changed files without duplicates, in order of their first change. */
  paths: string[]
  addedLines: number
  removedLines: number
  commandCount: number
}

/** Collects the changed files and the commands of a run. Returns undefined if there are none. */
export function buildRunOutcome(steps: readonly (CallStep | MessageStep)[]): RunOutcome | undefined {
  const paths = new Set<string>()
  let [addedLines, removedLines, commandCount] = [0, 0, 0]
  const countLines = (lines: readonly DiffLine[]) => {
    for (const { kind } of lines) {
      if (kind === 'add') addedLines += 1
      else if (kind === 'remove') removedLines += 1
    }
  }
  for (const step of steps) {
    if (!isCallStep(step) || !step.call) continue
    const detail = traceEventDetail(step.call)
    switch (detail.kind) {
      case 'diff':
        paths.add(detail.path)
        countLines(detail.lines)
        break
      case 'file':
        paths.add(detail.path)
        addedLines += detail.lineCount
        break
      case 'patch':
        for (const { path, body } of detail.files) {
          paths.add(path)
          if (body.kind === 'diff') countLines(body.lines)
          else if (body.kind === 'file') addedLines += body.lineCount
        }
        break
      default:
        if (typeof step.call.input?.['command'] === 'string') commandCount += 1
    }
  }
  paths.delete('')
  return paths.size + addedLines + removedLines + commandCount > 0
    ? { paths: [...paths], addedLines, removedLines, commandCount }
    : undefined
}
