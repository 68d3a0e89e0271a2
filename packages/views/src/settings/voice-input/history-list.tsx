import type { VoiceHistoryEntry } from '@quorvel/core/desktop/bridge.ts'
import { formatElapsed } from '@quorvel/core/lib/two-digits.ts'
import { copyText } from '@quorvel/ui/lib/clipboard.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { dateOnlyToLocalDate, toDateOnly } from '@quorvel/core/lib/dates.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useToday } from '@quorvel/core/lib/use-today.ts'
import { useVoiceSettingsStore } from '@quorvel/core/voice/voice-settings.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { ShimmerText } from '@quorvel/ui/components/shimmer-text.tsx'
import { Copy, Pause, Play, RotateCw, Trash2 } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { toast } from 'sonner'
import { toastCopied } from '../../platform/toast-copied.ts'
import { transcribeVoiceClip } from '../../voice/dictation.ts'
import { pickVoiceModel, useVoiceModels } from '../../voice/voice-runtime.ts'
import { SettingsCard } from '../blocks/settings-card.tsx'
import type { VoiceHistory } from './voice-history-section.tsx'

const PAGE = 30
const HALF_DAY_MS = 43_200_000

const dayOf = (moment: number) => toDateOnly(new Date(moment))

/** Plays one recording at a time. */
function usePlayer(history: VoiceHistory) {
  const [playing, setPlaying] = useState<string | null>(null)
  const stopCurrent = useRef(() => {})
  useEffect(() => () => stopCurrent.current(), [])
  const toggle = async (id: string) => {
    stopCurrent.current()
    if (id === playing) return
    let isOver = false
    stopCurrent.current = () => void (isOver = true)
    const kept = await history.audio(id).catch(() => null)
    if (!kept || isOver) return
    const address = URL.createObjectURL(new Blob([new Uint8Array(kept.audio)], { type: kept.mimeType }))
    const player = new Audio(address)
    const stop = () => {
      // Pausing a player that is still starting rejects `play()`, which calls this again. By then, another recording
      // may be playing.
      if (stopCurrent.current !== stop) return
      stopCurrent.current = () => {}
      player.pause()
      URL.revokeObjectURL(address)
      setPlaying(null)
    }
    stopCurrent.current = stop
    player.addEventListener('ended', stop)
    setPlaying(id)
    player.play().catch(stop)
  }
  return { playing, toggle }
}

interface HistoryListProps {
  history: VoiceHistory
  entries: readonly VoiceHistoryEntry[]
}

/** The recordings grouped by day, newest first. */
export function HistoryList({ history, entries }: HistoryListProps) {
  const { t } = useT('settings')
  const locale = useLocale()
  const player = usePlayer(history)
  const [count, setCount] = useState(PAGE)
  const today = useToday()
  const yesterday = dayOf(dateOnlyToLocalDate(today)!.getTime() - HALF_DAY_MS)
  const headingOf = (moment: number) => {
    const day = dayOf(moment)
    if (day === today) return t(($) => $.voice_input.history.today)
    if (day === yesterday) return t(($) => $.voice_input.history.yesterday)
    return new Intl.DateTimeFormat(locale, { weekday: 'short', month: 'short', day: 'numeric' }).format(moment)
  }
  const days = Map.groupBy(entries.slice(0, count), ({ createdAt }) => dayOf(createdAt))
  return (
    <>
      {[...days].map(([day, ofDay]) => (
        <section key={day} className="mt-4">
          <h4 className="mb-1.5 text-caption text-muted-foreground">{headingOf(ofDay[0]!.createdAt)}</h4>
          <SettingsCard>
            {ofDay.map((entry) => (
              <EntryRow
                key={entry.id}
                history={history}
                entry={entry}
                isPlaying={player.playing === entry.id}
                onPlay={() => void player.toggle(entry.id)}
              />
            ))}
          </SettingsCard>
        </section>
      ))}
      {entries.length > count && (
        <Button variant="outline" size="sm" className="mt-3" onClick={() => setCount(count + PAGE)}>
          {t(($) => $.voice_input.history.show_more)}
        </Button>
      )}
    </>
  )
}

interface EntryRowProps {
  history: VoiceHistory
  entry: VoiceHistoryEntry
  isPlaying: boolean
  onPlay: () => void
}

function EntryRow({ history, entry, isPlaying, onPlay }: EntryRowProps) {
  const { t } = useT('settings')
  const locale = useLocale()
  const { id, createdAt, durationMs, status, text } = entry
  const model = pickVoiceModel(
    useVoiceModels(),
    useVoiceSettingsStore((settings) => settings.modelId),
  )
  const transcribeAgain = async () => {
    await history.update(id, { status: 'transcribing' })
    const kept = await history.audio(id).catch(() => null)
    const heard = kept && (await transcribeVoiceClip(new Blob([new Uint8Array(kept.audio)], { type: kept.mimeType })))
    if (heard) return history.update(id, { status: 'done', text: heard })
    toast.error(t(($) => $.voice_input.history.retry_failed))
    return history.update(id, { status: text ? 'done' : 'failed' })
  }
  const content = () => {
    if (status === 'transcribing')
      return <ShimmerText>{t(($) => $.voice_input.history.status.transcribing)}</ShimmerText>
    if (text) return text
    return (
      <span className={status === 'failed' ? 'text-destructive' : 'text-muted-foreground'}>
        {status === 'failed'
          ? t(($) => $.voice_input.history.status.failed)
          : t(($) => $.voice_input.history.status.interrupted)}
      </span>
    )
  }
  return (
    <div className="group/entry flex items-start gap-4 px-4 py-3">
      <span className="flex w-20 flex-none flex-col text-caption text-muted-foreground tabular-nums">
        {new Intl.DateTimeFormat(locale, { hour: 'numeric', minute: '2-digit' }).format(createdAt)}
        <span className="text-faint-foreground">{formatElapsed(Math.round(durationMs / 1000))}</span>
      </span>
      <p className="min-w-0 flex-1 text-body whitespace-pre-wrap wrap-anywhere">{content()}</p>
      <span
        className={cn(
          'flex flex-none gap-0.5',
          text && !isPlaying && 'opacity-0 group-focus-within/entry:opacity-100 group-hover/entry:opacity-100',
        )}
      >
        <IconButton
          label={
            isPlaying ? t(($) => $.voice_input.history.actions.pause) : t(($) => $.voice_input.history.actions.play)
          }
          onClick={onPlay}
        >
          {isPlaying ? <Pause size={16} /> : <Play size={16} />}
        </IconButton>
        <IconButton
          label={t(($) => $.voice_input.history.actions.retranscribe)}
          disabled={!model || status === 'transcribing'}
          onClick={() => void transcribeAgain()}
        >
          <RotateCw size={16} />
        </IconButton>
        {text && (
          <IconButton
            label={t(($) => $.voice_input.history.actions.copy)}
            onClick={() =>
              void toastCopied(
                copyText(text),
                t(($) => $.voice_input.history.copied),
                t(($) => $.voice_input.history.copy_failed),
              )
            }
          >
            <Copy size={16} />
          </IconButton>
        )}
        <IconButton
          label={t(($) => $.voice_input.history.actions.delete)}
          className="not-data-disabled:hover:text-destructive"
          onClick={() => {
            // Once its row is gone, nothing could stop the playback.
            if (isPlaying) onPlay()
            void history.remove(id)
          }}
        >
          <Trash2 size={16} />
        </IconButton>
      </span>
    </div>
  )
}
