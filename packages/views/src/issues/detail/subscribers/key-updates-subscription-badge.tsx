import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { Bell, Settings } from 'lucide-react'
import { useNavigationActions } from '../../../navigation/navigation-context.tsx'

interface KeyUpdatesSubscriptionBadgeProps {
  delivery: string | undefined
  pending: boolean
  onFollowAll: () => void
}

/** Shown when the reader only receives key updates, with a menu to follow all activity again. */
export function KeyUpdatesSubscriptionBadge({ delivery, pending, onFollowAll }: KeyUpdatesSubscriptionBadgeProps) {
  const { t } = useT('issues')
  const { push } = useNavigationActions()
  const paths = useWorkspacePaths()
  if (delivery !== 'key_updates') return null
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        disabled={pending}
        className="h-5 rounded-full bg-muted px-2 text-caption text-muted-foreground hover:text-foreground disabled:opacity-50"
      >
        {t(($) => $.detail.key_updates_subscription_badge)}
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className="w-64">
        <p className="px-2 py-1.5 text-caption text-muted-foreground">
          {t(($) => $.detail.key_updates_subscription_hint)}
        </p>
        <DropdownMenuSeparator />
        <DropdownMenuItem disabled={pending} onClick={onFollowAll}>
          <Bell />
          {t(($) => $.detail.key_updates_follow_all)}
        </DropdownMenuItem>
        <DropdownMenuItem onClick={() => push(`${paths.settings()}?tab=notifications&section=others_issues`)}>
          <Settings />
          {t(($) => $.detail.key_updates_settings)}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
