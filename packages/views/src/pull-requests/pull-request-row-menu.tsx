/*
 * Provides the menu of a pull request row, which says how the pull request was linked and lets the
 * user unlink it. The row passes `actions` down unchanged, and the menu hands the issue and its
 * automation state to the unlink hook. That hook sends the request and shows the toasts, so
 * nothing is awaited or caught here.
 */
import type { PullRequest, PullRequestAutoComplete } from '@quorvel/core/api/endpoints/source-control.ts'
import { useT, type Lookup } from '@quorvel/core/lib/use-t.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Ellipsis, Unlink } from 'lucide-react'
import { prLabel } from './pull-request-texts.ts'
import { useUnlinkPullRequest } from './use-unlink-pull-request.ts'

/** What the row menu needs. Undefined on servers without merge automation, which can't unlink either. */
export interface PullRequestRowActions {
  issueId: string
  identifier: string
  autoComplete: PullRequestAutoComplete
}

/** Describes how a pull request was linked. `t` must belong to the namespace "issues". */
export function linkSourceLabel({ link_source }: PullRequest, identifier: string, t: Lookup): string {
  // Only the sentence about the title mentions the identifier.
  switch (link_source) {
    case 'manual':
      return t(($) => $.pr_automation.source_manual)
    case 'title':
      return t(($) => $.pr_automation.source_title, { identifier })
    case 'branch':
      return t(($) => $.pr_automation.source_branch)
    // Any other source gets the general wording, so a new value from the server still produces a
    // label.
    default:
      return t(($) => $.pr_automation.source_auto)
  }
}

export function PullRequestRowMenu({ pr, actions }: { pr: PullRequest; actions: PullRequestRowActions }) {
  const { t } = useT('issues')
  // The hook compares this automation state with the one after unlinking. If the automation has
  // only become settled through the unlinking, the toast offers no undo, so `actions` must hold
  // the current state.
  const unlink = useUnlinkPullRequest(actions.issueId, actions.autoComplete)
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        render={
          <IconButton size="icon-xs" label={t(($) => $.pr_automation.row_menu, { pr: prLabel(pr) })}>
            <Ellipsis />
          </IconButton>
        }
      />
      <DropdownMenuContent align="end" className="max-w-(--available-width)">
        <DropdownMenuGroup>
          <DropdownMenuLabel>{linkSourceLabel(pr, actions.identifier, t)}</DropdownMenuLabel>
          <DropdownMenuItem onClick={() => void unlink(pr)}>
            <Unlink />
            {t(($) => $.pr_automation.unlink)}
          </DropdownMenuItem>
        </DropdownMenuGroup>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
