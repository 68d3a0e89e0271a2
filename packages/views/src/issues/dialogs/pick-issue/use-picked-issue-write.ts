import { type IssueUpdateInput, useUpdateIssue } from '@quorvel/core/issues/mutations/update-issue.ts'
import { toast } from 'sonner'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'

interface Outcome {
  success: string
  failure: string
  /** Returns a specific message for known error codes. */
  explain?: (error: unknown) => string | undefined
}

/** Returns a function that saves the choice made in a dialog and shows the result in a toast. The dialog can already be closed. */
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
