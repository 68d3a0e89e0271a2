/*
 * Turns the agent status of a workspace into a count of stuck work, and shows that count as a link
 * while it is above zero. The link does not vanish at once when the count drops: usePresence
 * drives an entering and a leaving state, which the class names animate.
 */
import { countStuckWork, useTeamAgentStatus } from '@quorvel/core/agents/use-team-agent-status.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { TriangleAlert } from 'lucide-react'
import { useAppShell } from '../../layout/app-shell/app-shell.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { useLastWhileOpen } from '../../popups/last-while-open.tsx'
import { usePresence } from '../../popups/use-presence.ts'

/**
 * Shows how many tasks are waiting for an offline machine. Links to the Team space, whose panel lists the affected
 * agents.
 */
export function TeamStatus({ wsId }: { wsId: string }) {
  const { t } = useT('layout')
  // Also the link target when there is no app shell around the bar, or when the shell gives no
  // address for the Team space.
  const home = useWorkspacePaths().agents()
  const shell = useAppShell()
  const waiting = countStuckWork(useTeamAgentStatus(wsId))
  const { ref, presence } = usePresence<HTMLSpanElement>(waiting > 0)
  // The text uses this value instead of waiting, because waiting is no longer above zero while the
  // element is leaving. If it went from 3 to 0, the text would otherwise change to 0 during the
  // fade.
  const count = useLastWhileOpen(waiting > 0, waiting)
  return (
    // Rendered even without content, so that the chat button stays at the other end of the bar.
    <div className="flex min-w-0 items-center">
      {presence && (
        <span
          ref={ref}
          data-presence={presence}
          className={cn(
            'flex min-w-0 transition-[opacity,translate,scale] motion-reduce:transition-none',
            'data-[presence=entering]:starting:translate-y-1 data-[presence=entering]:starting:scale-96 data-[presence=entering]:starting:opacity-0',
            'data-[presence=leaving]:translate-y-1 data-[presence=leaving]:scale-96 data-[presence=leaving]:opacity-0 data-[presence=leaving]:duration-(--duration-micro) data-[presence=leaving]:ease-in',
          )}
        >
          <AppLink
            href={shell?.spaceHref('team', home) ?? home}
            className="flex h-5.5 min-w-0 items-center gap-1.5 rounded-full px-2 text-caption text-muted-foreground hover:bg-surface-hover hover:text-foreground"
          >
            <TriangleAlert size={14} aria-hidden className="flex-none text-warning" />
            <span className="truncate">{t(($) => $.panels.team.stuck, { count: count ?? 0 })}</span>
          </AppLink>
        </span>
      )}
    </div>
  )
}
