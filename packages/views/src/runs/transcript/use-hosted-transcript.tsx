import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { useState, type ReactNode } from 'react'
import type { TranscriptItem } from './build-timeline.ts'
import { TranscriptButton } from './transcript-button.tsx'

interface OpenedTranscript {
  task: AgentTask
  fromKeyboard: boolean
  /** Missing for a run at work, which is followed. */
  items?: readonly TranscriptItem[]
}

interface HostedTranscript {
  /** For the row of a run, whose transcript opens or closes. */
  onOpenChange: (task: AgentTask, open: boolean, fromKeyboard: boolean) => void
  /** For a past run, whose row has loaded the transcript. */
  onOpenTranscript: (task: AgentTask, items: readonly TranscriptItem[], fromKeyboard: boolean) => void
  /** To be rendered where it outlives the rows. */
  transcript: ReactNode
}

/** The transcript of one of several runs. It stays open when the run ends and its row goes away. `tasks` has the runs as they are now. */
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
