import { BatchOpsUnsupportedError, type BatchUpdateIssuesResult } from '@quorvel/core/api/endpoints/issues.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useMemo, type ReactNode } from 'react'
import { toast } from 'sonner'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'

const LISTED = 5
const SHOWN_MS = 10_000
let warnings = 0

interface ReportOptions {
  /** Null shows no message on success. */
  successMessage?: string | null
  /** Adds a button to the message that selects the skipped issues. Called with the ids of all issues that the server has not changed. */
  onSelectSkipped?: (issueIds: string[]) => void
}

/** For a change that takes several requests, so that its result is shown only once. */
export const mergeResults = (answers: BatchUpdateIssuesResult[]): BatchUpdateIssuesResult => ({
  updated: answers.reduce((sum, { updated }) => sum + updated, 0),
  ...(answers.every(({ results }) => results) && { results: answers.flatMap(({ results }) => results ?? []) }),
  ...(answers.some(({ unconfirmed }) => unconfirmed) && { unconfirmed: true }),
})

/** Returns functions that show the result of a batch change in a single toast. */
export function useBatchResultToast() {
  const { t } = useT('issues')
  const failureText = useFailureText()
  return useMemo(() => {
    const reasonOf = ({ code, message }: { code?: string; message?: string }) =>
      (code !== 'write_failed' && message) || t(($) => $.batch.skip_reason.write_failed)

    /** Shows the result, and returns whether the change was applied to all issues. */
    const report = (
      { unconfirmed, updated, results }: BatchUpdateIssuesResult,
      count: number,
      { successMessage, onSelectSkipped }: ReportOptions = {},
    ): boolean => {
      const skipped = results?.filter(({ outcome }) => outcome === 'skipped') ?? []
      if (unconfirmed) {
        toast.warning(t(($) => $.batch.result_unknown))
        return false
      }
      if (!results && updated < count) {
        toast.warning(t(($) => $.batch.update_partial, { updated, count }))
        return false
      }
      if (skipped.length === 0) {
        if (successMessage !== null) toast.success(successMessage ?? t(($) => $.batch.update_success, { count }))
        return true
      }
      const id = `batch-skipped-${++warnings}`
      const select = () => {
        onSelectSkipped?.(skipped.map(({ issue_id }) => issue_id))
        toast.dismiss(id)
      }
      const rest = skipped.length - LISTED
      toast.warning(
        t(($) => $.batch.skipped_title, { updated, count: skipped.length }),
        {
          id,
          duration: SHOWN_MS,
          description: (
            <SkippedList
              rows={skipped.slice(0, LISTED).map((entry) => ({
                id: entry.issue_id,
                identifier: entry.identifier || entry.issue_id.slice(0, 8),
                reason: reasonOf(entry),
              }))}
              more={rest > 0 && t(($) => $.batch.skipped_more, { count: rest })}
              action={
                onSelectSkipped && (
                  <Button variant="link" size="xs" className="self-start" onClick={select}>
                    {t(($) => $.batch.select_skipped, { count: skipped.length })}
                  </Button>
                )
              }
            />
          ),
        },
      )
      return false
    }

    const reportError = (error: unknown) => {
      const isOutdated = error instanceof BatchOpsUnsupportedError
      const failure = t(($) => $.batch.update_failed)
      toast.error(isOutdated ? t(($) => $.batch.server_outdated) : failureText(error, failure))
    }
    return { report, reportError }
  }, [t, failureText])
}

interface SkippedListProps {
  rows: readonly { id: string; identifier: string; reason: string }[]
  more?: ReactNode
  action?: ReactNode
}

/** Lists the issues that were not changed, with the reasons. */
export const SkippedList = ({ rows, more, action }: SkippedListProps) => (
  <div className="flex flex-col gap-1">
    {rows.map(({ id, identifier, reason }) => (
      <p key={id} className="wrap-anywhere">
        <span className="font-mono text-caption text-muted-foreground">{identifier}</span> {reason}
      </p>
    ))}
    {more && <p className="text-caption text-muted-foreground">{more}</p>}
    {action}
  </div>
)
