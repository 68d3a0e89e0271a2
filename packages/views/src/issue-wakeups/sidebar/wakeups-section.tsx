import {
  useDisableIssueWakeup,
  useEnableIssueWakeup,
  type WakeupRearm,
} from '@quorvel/core/issue-wakeups/wakeup-mutations.ts'
import { issueWakeupsOptions } from '@quorvel/core/issue-wakeups/wakeup-lists.ts'
import { isCurrentWakeup, wakeupRun } from '@quorvel/core/issue-wakeups/wakeup-runs.ts'
import { issueTasksOptions } from '@quorvel/core/issues/queries/issue-side-records.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import type { IssueWakeup } from '@quorvel/core/types/wakeup.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useQuery } from '@tanstack/react-query'
import { ChevronRight, RefreshCw } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { IssueSidebarCollapsible } from '../../issues/sidebar/issue-sidebar-frame.tsx'
import { IssueSidebarSectionHeader } from '../../issues/sidebar/issue-sidebar-section-header.tsx'
import { useSidebarRevealMotion } from '../../issues/sidebar/sections/use-sidebar-reveal-motion.ts'
import { WakeupCreate } from '../create/wakeup-create.tsx'
import { useWakeupDialogs, WakeupDialogsProvider } from '../rule/wakeup-dialogs.tsx'
import { WakeupRow } from './wakeup-row.tsx'

interface WakeupsSectionProps {
  issueId: string
  /** Whether the issue is done or cancelled. */
  closed?: boolean
  /** The issue's assignee, if it is an agent. */
  defaultAgentId?: string | undefined
  /** True if the user has just chosen to add the first rule. The section then opens the form. */
  reveal?: boolean
  onRevealEnd?: () => void
}

/** Sidebar section with the wakeup rules of an issue. */
export const WakeupsSection = (props: WakeupsSectionProps) => (
  <WakeupDialogsProvider>
    <Section {...props} />
  </WakeupDialogsProvider>
)

const noRules: IssueWakeup[] = []
const noTasks: AgentTask[] = []

function Section({ issueId, closed = false, defaultAgentId, reveal = false, onRevealEnd }: WakeupsSectionProps) {
  const { t } = useT('issues')
  const ws = useWorkspaceId()
  const { text } = useWakeupDialogs()
  const list = useQuery(issueWakeupsOptions(ws, issueId))
  const { data: tasks = noTasks } = useQuery(issueTasksOptions(issueId))
  const [open, setOpen] = useState(true)
  const [showsEnded, setShowsEnded] = useState(false)
  /** The rule whose details are open, and whether it was current when they were opened. */
  const [opened, setOpened] = useState<{ id: string; isCurrent: boolean }>()
  const disable = useDisableIssueWakeup(ws, issueId)
  const enable = useEnableIssueWakeup(ws, issueId)

  const { data: rules = noRules, isLoadingError } = list
  const hasContent = rules.length > 0 || isLoadingError
  const isRevealed = reveal && !closed
  const motion = useSidebarRevealMotion({ reveal: isRevealed, hasContent, onRevealEnd })
  if (!motion.shown) return null

  const switchOff = async (id: string) => {
    try {
      await disable.mutateAsync(id)
      // The rule moves to the ended rules. Opening them shows that it still exists.
      setShowsEnded(true)
    } catch (failure) {
      toast.error(
        text.error(
          failure,
          t(($) => $.wakeups.disable_error),
        ),
      )
    }
  }
  const entries = rules.map((rule) => ({ rule, task: wakeupRun(rule, tasks) }))
  // A rule moves to the other group only after its details were closed. Otherwise they would close when it fires,
  // together with the transcript and the dialogs that were opened from them.
  const isShownAsCurrent = ({ rule, task }: (typeof entries)[number]) =>
    opened?.id === rule.id ? opened.isCurrent : isCurrentWakeup(rule, task)
  const current = entries.filter(isShownAsCurrent)
  const ended = entries.filter((entry) => !isShownAsCurrent(entry))
  const row = ({ rule, task }: (typeof entries)[number]) => (
    <WakeupRow
      key={rule.id}
      workspaceId={ws}
      wakeup={rule}
      task={task}
      sourceTask={rule.filter_task_id ? tasks.find(({ id }) => id === rule.filter_task_id) : undefined}
      open={opened?.id === rule.id}
      onOpenChange={(isOpen) => {
        if (isOpen) setOpened({ id: rule.id, isCurrent: isCurrentWakeup(rule, task) })
        else setOpened((now) => (now?.id === rule.id ? undefined : now))
      }}
      pending={disable.isPending || enable.isPending}
      closed={closed}
      agentAssumed={defaultAgentId !== undefined && defaultAgentId === rule.agent_id}
      onDisable={() => void switchOff(rule.id)}
      onEnable={(input?: WakeupRearm) => enable.mutateAsync({ id: rule.id, revision: rule.revision ?? 0, ...input })}
    />
  )
  return (
    <section ref={motion.ref}>
      <IssueSidebarSectionHeader
        id={`issue-wakeups-${issueId}`}
        title={t(($) => $.wakeups.title)}
        open={open}
        onOpenChange={setOpen}
        count={current.length}
        collapsible={hasContent}
        actions={
          !closed && (
            <WakeupCreate
              workspaceId={ws}
              issueId={issueId}
              defaultAgentId={defaultAgentId}
              defaultOpen={isRevealed}
              onOpenChange={(isOpen) => !isOpen && isRevealed && motion.end()}
            />
          )
        }
      />
      <IssueSidebarCollapsible open={open && hasContent}>
        <div className="flex flex-col px-3">
          {isLoadingError && (
            <Button
              variant="ghost"
              size="sm"
              className="h-auto justify-start px-2 py-1.5 text-left font-normal whitespace-normal text-muted-foreground"
              onClick={() => void list.refetch()}
            >
              <RefreshCw />
              {t(($) => $.wakeups.retry)}
            </Button>
          )}
          {closed && rules.length > 0 && (
            <p className="px-2 py-1 text-caption text-muted-foreground">{t(($) => $.wakeups.closed_hint)}</p>
          )}
          {current.map(row)}
          {ended.length > 0 && (
            <button
              type="button"
              aria-expanded={showsEnded}
              onClick={() => setShowsEnded(!showsEnded)}
              className="flex h-7 items-center gap-1 rounded-sm px-2 text-caption text-muted-foreground hover:text-foreground"
            >
              {t(($) => $.wakeups.ended, { count: ended.length })}
              <ChevronRight
                size={12}
                aria-hidden
                className={cn('transition-[rotate] motion-reduce:transition-none', showsEnded && 'rotate-90')}
              />
            </button>
          )}
          <IssueSidebarCollapsible open={showsEnded && ended.length > 0}>{ended.map(row)}</IssueSidebarCollapsible>
        </div>
      </IssueSidebarCollapsible>
    </section>
  )
}
