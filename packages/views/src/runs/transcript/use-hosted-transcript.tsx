import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { useState, type ReactNode } from 'react'
import type { TranscriptItem } from './build-timeline.ts'
import { TranscriptButton } from './transcript-button.tsx'

interface OpenedTranscript {
  task: AgentTask
  fromKeyboard: boolean
  /** Undefined for an active run, whose transcript is live. */
  items?: readonly TranscriptItem[]
}

interface HostedTranscript {
  /** For rows of active runs. */
  onOpenChange: (task: AgentTask, open: boolean, fromKeyboard: boolean) => void
  /** For rows of past runs, which have loaded the transcript. */
  onOpenTranscript: (task: AgentTask, items: readonly TranscriptItem[], fromKeyboard: boolean) => void
  /** Render it outside the rows. */
  transcript: ReactNode
}

/** Opens transcripts for a list of runs. They stay open when the row of the run disappears. `tasks` are the current runs. */
export function useHostedTranscript(tasks: readonly AgentTask[], agentName = ''): HostedTranscript {
  const { t } = useT('issues')
  const [opened, setOpened] = useState<OpenedTranscript>()
  const task = opened && (tasks.find(({ id }) => id === opened.task.id) ?? opened.task)
  return {
    onOpenChange: (run, open, fromKeyboard) => setOpened(open ? { task: run, fromKeyboard } : undefined),
    onOpenTranscript: (run, items, fromKeyboard) => setOpened({ task: run, items, fromKeyboard }),
    transcript: task && (
      <TranscriptButton
        key={task.id}
        task={task}
        agentName={agentName}
        items={opened.items}
        isLive={task.status === 'running'}
        title={t(($) => $.execution_log.transcript_tooltip)}
        renderButton={false}
        open
        finalFocus={opened.fromKeyboard}
        onOpenChange={(open) => !open && setOpened(undefined)}
      />
    ),
  }
}
