import { type IssueUpdateInput, useUpdateIssue } from '@quorvel/core/issues/mutations/update-issue.ts'
import { toast } from 'sonner'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'

interface Outcome {
  success: string
  failure: string
  /** The words for refusals that the server has a name for. */
  explain?: (error: unknown) => string | undefined
}

/** Writes what was picked in a dialog that is already gone, and tells how it went. */
export function usePickedIssueWrite() {
  const { mutateAsync } = useUpdateIssue()
  const failureText = useFailureText()
  return async (change: IssueUpdateInput, { success, failure, explain }: Outcome): Promise<void> => {
    try {
      await mutateAsync(change)
      toast.success(success)
    } catch (error) {
      toast.error(explain?.(error) ?? failureText(error, failure))
    }
  }
}
