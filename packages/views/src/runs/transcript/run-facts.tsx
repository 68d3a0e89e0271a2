import { cn } from '@quorvel/core/lib/cn.ts'
import { parseTime } from '@quorvel/core/lib/time-of.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { CopyCheckIcon } from '@quorvel/ui/components/copy-check-icon.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Popover, PopoverContent, PopoverTitle, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { useCopyFeedback } from '@quorvel/ui/hooks/use-copy-feedback.ts'
import { FilePen, GitBranch, Info, Terminal } from 'lucide-react'
import type { ReactNode } from 'react'
import { formatLaneTotal } from '../activity/elapsed-time.ts'
import { plainTriggerSummary, taskDurationMs } from '../run-labels.ts'
import type { RunOutcome } from './run-outcome.ts'
import { redactSecrets } from './redact-secrets.ts'

interface FactRowProps {
  label: string
  className?: string
  children: ReactNode
}

const FactRow = ({ label, className, children }: FactRowProps) => (
  <div className="flex gap-3 text-label font-normal">
    <span className="w-24 flex-none truncate text-caption leading-4.5 text-faint-foreground">{label}</span>
    <div className={cn('min-w-0 flex-1', className)}>{children}</div>
  </div>
)

/** The full request that started the run. */
export function RunTriggerRow({ task }: { task: AgentTask }) {
  const { t } = useT('agents')
  const { t: issueText } = useT('issues')
  const text = plainTriggerSummary(
    task.trigger_summary ?? '',
    issueText(($) => $.execution_log.trigger_image),
  )
  if (!text) return null
  return (
    <FactRow label={t(($) => $.transcript.trigger_text)} className="wrap-anywhere select-text">
      {redactSecrets(text)}
    </FactRow>
  )
}

const Chip = ({ title, children }: { title?: string; children: ReactNode }) => (
  <span
    title={title}
    className="inline-flex min-w-0 flex-none items-center gap-1.5 last:flex-initial [&>svg]:flex-none"
  >
    {children}
  </span>
)

interface RunOutcomeRowProps {
  outcome: RunOutcome | undefined
  branch?: string | undefined
}

/** Changed files, commands and branch. Hidden if there are none. */
export function RunOutcomeRow({ outcome, branch }: RunOutcomeRowProps) {
  const { t } = useT('agents')
  if (!outcome) return null
  const { paths, addedLines, removedLines, commandCount } = outcome
  return (
    <FactRow label={t(($) => $.transcript.outcome_label)} className="flex gap-4 overflow-hidden text-muted-foreground">
      {paths.length > 0 && (
        <Chip title={paths.join('\n')}>
          <FilePen size={14} aria-hidden />
          {t(($) => $.transcript.outcome_files, { count: paths.length })}
          {addedLines > 0 && <span className="text-success tabular-nums">+{addedLines}</span>}
          {removedLines > 0 && <span className="text-destructive tabular-nums">−{removedLines}</span>}
        </Chip>
      )}
      {commandCount > 0 && (
        <Chip>
          <Terminal size={14} aria-hidden />
          {t(($) => $.transcript.outcome_commands, { count: commandCount })}
        </Chip>
      )}
      {branch && (
        <Chip title={branch}>
          <GitBranch size={14} aria-hidden />
          <span className="truncate font-mono text-caption">{branch}</span>
        </Chip>
      )}
    </FactRow>
  )
}

interface RunDetailRowProps {
  label: string
  value: string
  mono?: boolean
  onCopy?: () => void
  copied?: boolean
  copyTitle?: string
}

function RunDetailRow({ label, value, mono = false, onCopy, copied = false, copyTitle }: RunDetailRowProps) {
  const columns = 'grid w-full grid-cols-[6rem_minmax(0,1fr)_1rem] gap-3 px-2 py-1 text-left text-label font-normal'
  const content = (
    <>
      <span className="text-muted-foreground">{label}</span>
      <span className={cn('break-all', !onCopy && 'select-text', mono && 'font-mono text-caption')}>{value}</span>
    </>
  )
  if (!onCopy) return <div className={columns}>{content}</div>
  return (
    <button
      type="button"
      title={copyTitle}
      onClick={onCopy}
      className={cn(columns, 'group/copy focus-inset rounded-sm hover:bg-surface-hover')}
    >
      {content}
      <CopyCheckIcon
        copied={copied}
        className={cn(
          'text-muted-foreground',
          !copied && 'opacity-0 group-hover/copy:opacity-100 group-focus-visible/copy:opacity-100',
        )}
      />
    </button>
  )
}

function CopiedRow(props: Omit<RunDetailRowProps, 'onCopy' | 'copied' | 'copyTitle' | 'mono'>) {
  const { t } = useT('agents')
  const { copied, copy } = useCopyFeedback()
  const onCopy = () => void copy(props.value)
  return (
    <RunDetailRow {...props} mono onCopy={onCopy} copied={copied} copyTitle={t(($) => $.transcript.details_copy)} />
  )
}

/** Button for the times, branch, folder and id of a run. */
export function RunDetailsButton({ task }: { task: AgentTask }) {
  const { t } = useT('agents')
  const locale = useLocale()
  const startedAt = parseTime(task.started_at ?? task.dispatched_at)
  const durationMs = taskDurationMs(task)
  const folder = task.work_dir || task.durable_work_dir
  const title = t(($) => $.transcript.details_title)
  return (
    <Popover>
      <PopoverTrigger
        render={
          <IconButton label={title} tooltipSide="bottom">
            <Info />
          </IconButton>
        }
      />
      <PopoverContent align="end" className="w-96 gap-1 overflow-y-auto">
        <PopoverTitle className="px-2 pb-1">{title}</PopoverTitle>
        {startedAt !== undefined && (
          <RunDetailRow
            label={t(($) => $.transcript.details_started)}
            value={new Date(startedAt).toLocaleString(locale, { dateStyle: 'medium', timeStyle: 'short' })}
          />
        )}
        {durationMs !== undefined && (
          <RunDetailRow label={t(($) => $.transcript.details_duration)} value={formatLaneTotal(durationMs)} />
        )}
        {task.branch_name && <CopiedRow label={t(($) => $.transcript.details_branch)} value={task.branch_name} />}
        {folder && <CopiedRow label={t(($) => $.transcript.details_folder)} value={folder} />}
        <CopiedRow label={t(($) => $.transcript.details_id)} value={task.id} />
      </PopoverContent>
    </Popover>
  )
}
