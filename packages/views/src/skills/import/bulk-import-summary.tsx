/*
 * Presents the outcome of importing several skills at once, first as a count for each status and
 * then as a list with one row per skill. A single table maps each status to its icon, colour and
 * label, and both the tiles and the row icons read from it. The text beside a skill comes from a
 * function that turns the note or error of its result into a translated message.
 */
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { BulkImportResult } from '@quorvel/core/skills/runtime-skill-import.ts'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { CircleAlert, CircleCheck, RefreshCw, SkipForward, TriangleAlert, type LucideIcon } from 'lucide-react'

type ImportStatus = BulkImportResult['status']

/**
 * The Record type requires an entry for every status, so a new status fails the type check until
 * it has a look here. The labels are translation keys under runtime_import, not display text.
 */
const looks: Record<ImportStatus, { icon: LucideIcon; className: string; label: string }> = {
  created: { icon: CircleCheck, className: 'text-success', label: 'bulk_summary_created' },
  updated: { icon: RefreshCw, className: 'text-info', label: 'bulk_summary_updated' },
  conflict: { icon: TriangleAlert, className: 'text-warning', label: 'bulk_summary_conflicts' },
  skipped: { icon: SkipForward, className: 'text-muted-foreground', label: 'bulk_summary_skipped' },
  failed: { icon: CircleAlert, className: 'text-destructive', label: 'bulk_summary_failed' },
}
/**
 * Object.keys returns these keys in the order they are written above, which makes that order the
 * order of the tiles.
 */
const statuses = Object.keys(looks) as ImportStatus[]

/**
 * The icon is hidden from screen readers, so it adds no text for the status.
 */
export function ResultIcon({ status }: { status: ImportStatus }) {
  const { icon: Icon, className } = looks[status]
  return <Icon size={16} aria-hidden className={`flex-none ${className}`} />
}

/** Returns a function that explains why a skill was not imported. It returns undefined for imported skills and those not yet tried. */
export function useResultProblem(): (result: BulkImportResult) => string | undefined {
  const { t } = useT('skills')
  const failureText = useFailureText()
  return ({ note, error }) => {
    // A note takes precedence over an error. Its value becomes part of the translation key, so
    // each possible note needs a text that starts with conflict_.
    if (note) return t(($) => $.runtime_import[`conflict_${note}`])
    if (error === undefined) return undefined
    // The second argument is the general message for a failed import, passed along with the error
    // itself.
    return failureText(
      error,
      t(($) => $.runtime_import.toast_import_failed),
    )
  }
}

/** Lists the result for each skill after an import. */
export function BulkImportSummary({ results }: { results: readonly BulkImportResult[] }) {
  const { t } = useT('skills')
  // Called once here because hooks can't run inside the loop over the results. The function it
  // returns is a plain one and can.
  const problemOf = useResultProblem()
  // Each tile counts its status over all results, and a status without results still shows 0. Two
  // created skills and one failed give 2, 0, 0, 0 and 1. The tiles are reversed in CSS, so the
  // number is seen above its label while the label comes first in the markup.
  return (
    <>
      <dl className="grid grid-cols-3 gap-2 sm:grid-cols-5">
        {statuses.map((status) => (
          <div key={status} className="flex flex-col-reverse rounded-card border border-surface-border px-3 py-2">
            <dt className="truncate text-caption text-muted-foreground">
              {t(($) => $.runtime_import[looks[status].label])}
            </dt>
            <dd className={`text-title tabular-nums ${looks[status].className}`}>
              {results.filter((result) => result.status === status).length}
            </dd>
          </div>
        ))}
      </dl>
      <ul className="max-h-72 overflow-y-auto rounded-card border border-surface-border [&>:not(:last-child)]:border-b">
        {results.map((result) => {
          // Undefined for a skill without a note or an error, whose row then has just the icon and
          // the name.
          const problem = problemOf(result)
          return (
            <li key={result.key} className="flex min-h-9 items-center gap-2 px-3">
              <ResultIcon status={result.status} />
              <span className="max-w-1/2 flex-none truncate">{result.name}</span>
              {problem && (
                <TruncatedTooltip content={problem} focusable>
                  <span className="min-w-0 truncate text-caption text-muted-foreground">{problem}</span>
                </TruncatedTooltip>
              )}
            </li>
          )
        })}
      </ul>
    </>
  )
}
