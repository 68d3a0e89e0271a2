/*
 * Renders the overflow menu of the pull request section. Its first item switches merge automation
 * for this one issue and appears only if the workspace has the automation turned on. The other
 * item leads to the code tab of the settings and is there in both cases.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useSetIssuePRAutoComplete } from '@quorvel/core/source-control/issue-pull-requests.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { CircleSlash, Ellipsis, RotateCcw, Settings } from 'lucide-react'
import { toast } from 'sonner'
import { useNavigation } from '../../../../navigation/navigation-context.tsx'

interface AutoCompleteMenuProps {
  issueId: string
  /** Whether merging pull requests leaves the status of this issue unchanged. */
  disabled: boolean
  /** Whether the workspace changes the status of issues when their pull requests are merged. */
  workspaceEnabled: boolean
}

/**
 * The menu keeps no copy of the setting. Icon and label follow the disabled prop, so they change
 * only when the parent passes a new value.
 */
export function AutoCompleteMenu({ issueId, disabled, workspaceEnabled }: AutoCompleteMenuProps) {
  const { t } = useT('issues')
  const { push } = useNavigation()
  const paths = useWorkspacePaths()
  const setAutoComplete = useSetIssuePRAutoComplete(issueId)
  // Sends the opposite of the current value: with disabled true, the item reads as enable and the
  // call gets false. The item is inactive while a request is pending, so a second click can't send
  // the same value again. The catch turns a rejection into a toast, since nothing awaits this
  // promise.
  const toggle = () =>
    void setAutoComplete.mutateAsync(!disabled).catch(() => toast.error(t(($) => $.pr_automation.update_failed)))
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        render={
          <IconButton size="icon-xs" label={t(($) => $.pr_automation.section_menu)}>
            <Ellipsis />
          </IconButton>
        }
      />
      <DropdownMenuContent align="end">
        {workspaceEnabled && (
          <>
            <DropdownMenuItem disabled={setAutoComplete.isPending} onClick={toggle}>
              {disabled ? <RotateCcw /> : <CircleSlash />}
              {disabled ? t(($) => $.pr_automation.enable) : t(($) => $.pr_automation.disable)}
            </DropdownMenuItem>
            <DropdownMenuSeparator />
          </>
        )}
        <DropdownMenuItem onClick={() => push(`${paths.settings()}?tab=code`)}>
          <Settings />
          {t(($) => $.pr_automation.settings)}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
