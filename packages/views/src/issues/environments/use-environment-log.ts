/*
 * Fetches an environment's log in two steps. `read` posts a request, which returns a command, and
 * its id in `awaitedId` makes the query follow that command until the effect sees it succeed or
 * fail. Both steps report errors through `fail`.
 */
import { api } from '@quorvel/core/api/client.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { issueEnvironmentCommandOptions } from '@quorvel/core/issues/environments/environment-commands.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useMutation, useQuery } from '@tanstack/react-query'
import { useCallback, useEffect, useState } from 'react'

interface LogSnapshot {
  output: string
  readAt: string
}

/** Requests the log of an environment from its machine, and polls for the answer. */
export function useEnvironmentLog(issueId: string, environmentId: string) {
  const { t } = useT('issues')
  const failureText = useFailureText()
  const [awaitedId, setAwaitedId] = useState('')
  const [snapshot, setSnapshot] = useState<LogSnapshot>()
  const [failure, setFailure] = useState<string>()
  // Read through `latest` so that changing texts don't give `fail` a new identity and rerun the
  // effect.
  const latest = useLatest({ failureText, noResponse: t(($) => $.environments.log.no_response) })

  const fail = useCallback(
    (reason: unknown) => {
      // Ends the wait but leaves `snapshot` alone, so a log read earlier stays available beside
      // the failure. An empty reason becomes the no-response text.
      setAwaitedId('')
      const { noResponse, failureText: textOf } = latest.current
      setFailure((typeof reason === 'string' ? reason : textOf(reason)) || noResponse)
    },
    [latest],
  )
  const { mutate, isPending } = useMutation({
    mutationFn: () => api.readIssueEnvironmentLogs(issueId, environmentId),
    onSuccess(command) {
      // An invalid response has no id, so there is nothing to poll for.
      if (!command.id) return fail(command.error)
      setFailure(undefined)
      setAwaitedId(command.id)
    },
    onError: fail,
  })
  const { data: command, error } = useQuery(issueEnvironmentCommandOptions(issueId, awaitedId))

  useEffect(() => {
    // Once the wait is over, the finished command must not be handled again.
    if (!awaitedId) return
    if (error) fail(error)
    else if (command?.status === 'succeeded') {
      setAwaitedId('')
      setFailure(undefined)
      setSnapshot({ output: command.output ?? '', readAt: command.completed_at ?? new Date().toISOString() })
    } else if (command && command.status !== 'pending') fail(command.error)
  }, [awaitedId, command, error, fail])

  const read = useCallback(() => mutate(), [mutate])
  // Covers both the posting of the request and the wait for its answer.
  return { snapshot, failure, isReading: isPending || awaitedId !== '', read }
}
