/*
 * Tells, in one line below an issue's pull requests, where the merge automation stands, and offers
 * an action in two of its states. The `state` picks the icon, the wording and the button, and the
 * ids that come with it are matched against the loaded pull requests to get their labels.
 * Unlinking goes through the shared hook, which shows its own toasts, while a failed opt-in is
 * reported here.
 */
import type { PullRequest, PullRequestAutoComplete } from '@quorvel/core/api/endpoints/source-control.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useSetIssuePRAutoComplete } from '@quorvel/core/source-control/issue-pull-requests.ts'
import { CircleCheck, CircleDashed, CircleSlash, TriangleAlert, type LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { toast } from 'sonner'
import { prLabel } from './pull-request-texts.ts'
import { STATUS_SLOT, TargetSentence } from './target-sentence.tsx'
import { useUnlinkPullRequest } from './use-unlink-pull-request.ts'

interface AutoCompleteLineProps {
  issueId: string
  prs: readonly PullRequest[]
  autoComplete: PullRequestAutoComplete
}

/** Says what merging will do to the issue's status. Renders nothing when merging changes nothing. */
export function AutoCompleteLine({ issueId, prs, autoComplete }: AutoCompleteLineProps) {
  // The hooks run before the switch, so that their order stays the same even in states that return
  // null.
  const { t } = useT('issues')
  const unlink = useUnlinkPullRequest(issueId, autoComplete)
  const setAutoComplete = useSetIssuePRAutoComplete(issueId)
  const { state, pull_request_ids, target_status: target } = autoComplete
  // Keeps the order of the ids and drops those that `prs` lacks. For the ids a and b with only b
  // loaded, `find` gives undefined for a, `?? []` flattens to nothing, and b remains.
  const named = pull_request_ids.flatMap((id) => prs.find((pr) => pr.id === id) ?? [])
  const list = named.map(prLabel).join(', ')
  const [first] = named

  switch (state) {
    case 'waiting': {
      if (!first) return null
      // `STATUS_SLOT` passes through the translation unchanged, and `TargetSentence` then splits
      // the sentence there to insert the icon and name of the status.
      const sentence = t(($) => $.pr_automation.waiting_to, { count: named.length, prs: list, status: STATUS_SLOT })
      return (
        <Line icon={CircleDashed}>
          <TargetSentence sentence={sentence} target={target} />
        </Line>
      )
    }
    // The button needs exactly one named pull request, because `unlink` takes one. With two, the
    // line only lists them.
    case 'not_merged':
      if (!first) return null
      return (
        <Line icon={TriangleAlert} iconClassName="text-warning">
          {t(($) => $.pr_automation.not_merged, { prs: list })}
          {named.length === 1 && (
            <>
              {' · '}
              <TextButton onClick={() => void unlink(first)}>{t(($) => $.pr_automation.not_merged_action)}</TextButton>
            </>
          )}
        </Line>
      )
    case 'all_merged':
      return (
        <Line icon={CircleCheck}>
          <TargetSentence sentence={t(($) => $.pr_automation.all_merged_to, { status: STATUS_SLOT })} target={target} />
        </Line>
      )
    case 'issue_disabled': {
      // The catch keeps a failed request from becoming an unhandled rejection. While the request
      // is pending, the button is disabled, so a second click can't send it again.
      const optIn = () =>
        void setAutoComplete.mutateAsync(false).catch(() => toast.error(t(($) => $.pr_automation.update_failed)))
      return (
        <Line icon={CircleSlash}>
          {t(($) => $.pr_automation.issue_disabled)}
          {' · '}
          <TextButton disabled={setAutoComplete.isPending} onClick={optIn}>
            {t(($) => $.pr_automation.issue_disabled_action)}
          </TextButton>
        </Line>
      )
    }
    // This includes the settled states "terminal" and "at_target".
    default:
      return null
  }
}

interface LineProps {
  icon: LucideIcon
  iconClassName?: string
  children: ReactNode
}

const Line = ({ icon: Icon, iconClassName, children }: LineProps) => (
  <p className="flex gap-2.5 px-5 py-1 text-caption text-muted-foreground">
    <Icon size={14} aria-hidden className={cn('mt-px flex-none', iconClassName)} />
    <span className="min-w-0">{children}</span>
  </p>
)

interface TextButtonProps {
  disabled?: boolean
  onClick: () => void
  children: ReactNode
}

const TextButton = (props: TextButtonProps) => (
  <button
    type="button"
    className="rounded-xs underline underline-offset-3 hover:text-foreground disabled:opacity-50"
    {...props}
  />
)
