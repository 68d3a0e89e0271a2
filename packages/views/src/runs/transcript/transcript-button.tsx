import { api } from '@quorvel/core/api/client.ts'
import { isTaskMessageTaskId } from '@quorvel/core/chat/task-transcript.ts'
import { lazyDialog } from '@quorvel/ui/lib/lazy-dialog.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { ScrollText } from 'lucide-react'
import { useEffect, useState, type MouseEvent, type ReactNode } from 'react'
import { toast } from 'sonner'
import { TERMINAL_STATUSES } from '../run-statuses.ts'
import { buildTimeline, UNREAD_TRANSCRIPT, type TranscriptItem } from './build-timeline.ts'

const AgentTranscriptDialog = lazyDialog(async () => ({
  default: (await import('./agent-transcript-dialog.tsx')).AgentTranscriptDialog,
}))
const LiveTranscriptDialog = lazyDialog(async () => ({
  default: (await import('./live-transcript-dialog.tsx')).LiveTranscriptDialog,
}))

export interface TranscriptButtonProps {
  task: AgentTask
  /** The agent's name. If empty, it is looked up in the workspace. */
  agentName: string
  /** The transcript, if the caller already has it. */
  items?: readonly TranscriptItem[] | undefined
  /** Whether the run's status is "running". The transcript then marks calls without a result as running. */
  isLive?: boolean
  /** The button's accessible name and tooltip. */
  title?: string
  /** False if the caller opens the dialog itself. */
  renderButton?: boolean
  open?: boolean
  /** Makes `open` controlled. `fromKeyboard` tells whether the button was activated by keyboard. */
  onOpenChange?: (open: boolean, fromKeyboard: boolean) => void
  /** Returns the focus to the opener on close. By default only if it was opened by keyboard. */
  finalFocus?: boolean
  /** Receives the loaded transcript instead of opening the button's own dialog. */
  onOpenTranscript?: (timeline: readonly TranscriptItem[], fromKeyboard: boolean) => void
  headerSlot?: ReactNode
  className?: string
}

interface LoadedTranscript {
  items: readonly TranscriptItem[]
  /** The run had already ended, so there will be no further items. */
  isComplete: boolean
}

const noItems: readonly TranscriptItem[] = []

/** Button that opens the transcript of a run. Fetches it only when clicked. */
export function TranscriptButton({
  task,
  agentName,
  items,
  isLive = false,
  title,
  renderButton = true,
  open,
  onOpenChange,
  finalFocus,
  onOpenTranscript,
  headerSlot,
  className,
}: TranscriptButtonProps) {
  const { t } = useT('agents')
  const label = title ?? t(($) => $.transcript.view)
  const [isOwnOpen, setOwnOpen] = useState(false)
  const [fromKeyboard, setFromKeyboard] = useState(false)
  const [isLoading, setLoading] = useState(false)
  const [loaded, setLoaded] = useState<LoadedTranscript>()
  const isOpen = open ?? isOwnOpen

  // Also followed before the run starts, because a short run can end before this window learns that it has started.
  const isUnfinished = isLive || !TERMINAL_STATUSES.has(task.status)
  const isFollowed = isUnfinished && !items && isTaskMessageTaskId(task.id)
  // The live dialog stays mounted after the run has ended, until it is closed.
  const [liveSession, setLiveSession] = useState(isOpen && isFollowed)
  const nextSession = isOpen && (isFollowed || liveSession)
  if (nextSession !== liveSession) setLiveSession(nextSession)

  const requestOpen = (next: boolean, byKeyboard = false) =>
    onOpenChange ? onOpenChange(next, byKeyboard) : setOwnOpen(next)

  const press = async (event: MouseEvent) => {
    event.preventDefault()
    event.stopPropagation()
    const byKeyboard = event.detail === 0
    setFromKeyboard(byKeyboard)
    if (isFollowed) return requestOpen(true, byKeyboard)
    const show = (timeline: readonly TranscriptItem[]) =>
      onOpenTranscript ? onOpenTranscript(timeline, byKeyboard) : requestOpen(true, byKeyboard)
    const held = items ?? (loaded?.isComplete ? loaded.items : undefined)
    if (held) return show(held)
    setLoading(true)
    try {
      const timeline = buildTimeline(await api.listTaskMessages(task.id))
      setLoaded({ items: timeline, isComplete: TERMINAL_STATUSES.has(task.status) })
      show(timeline)
    } catch (error) {
      console.error('Could not load the transcript of a run', error)
      toast.error(t(($) => $.transcript.load_failed))
      setLoaded({ items: UNREAD_TRANSCRIPT, isComplete: false })
      show(UNREAD_TRANSCRIPT)
    }
    return setLoading(false)
  }

  const latestRequest = useLatest(requestOpen)
  useEffect(() => {
    if (!isOpen) return undefined
    const closeForPage = () => latestRequest.current(false)
    window.addEventListener('quorvel:navigate', closeForPage)
    return () => window.removeEventListener('quorvel:navigate', closeForPage)
  }, [isOpen, latestRequest])

  const dialog = {
    task,
    agentName,
    isLive,
    onOpenChange: requestOpen,
    finalFocus: finalFocus ?? fromKeyboard,
    headerSlot,
  }
  return (
    <>
      {renderButton && (
        <DeferredTooltip
          content={label}
          trigger={
            <Button
              variant="ghost"
              size="icon-xs"
              aria-label={label}
              disabled={isLoading}
              loading={isLoading}
              className={className}
              onClick={press}
            >
              <ScrollText />
            </Button>
          }
        />
      )}
      {isOpen &&
        (liveSession ? (
          <LiveTranscriptDialog {...dialog} />
        ) : (
          <AgentTranscriptDialog
            {...dialog}
            open
            items={items ?? loaded?.items ?? noItems}
            onTranscriptPurged={() => setLoaded({ items: noItems, isComplete: true })}
          />
        ))}
    </>
  )
}
