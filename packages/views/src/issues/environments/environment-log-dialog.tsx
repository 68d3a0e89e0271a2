import type { IssueEnvironment } from '@quorvel/core/api/endpoints/environments.ts'
import { environmentTitle, exitCode, isLive } from '@quorvel/core/issues/environments/environment-rules.ts'
import { classifyLogLines } from '@quorvel/core/issues/environments/log-levels.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Toggle } from '@quorvel/ui/components/toggle.tsx'
import { copyText } from '@quorvel/ui/lib/clipboard.ts'
import { Copy, RefreshCw, RotateCcw, Server } from 'lucide-react'
import { useEffect, useLayoutEffect, useMemo, useRef, useState, type ReactNode } from 'react'
import { toastCopied } from '../../platform/toast-copied.ts'
import { environmentStateLabel } from './environment-texts.ts'
import { useEnvironmentLog } from './use-environment-log.ts'

/** Pause between two requests while the log is followed. */
const FOLLOW_INTERVAL = 2000

export interface EnvironmentLogDialogProps {
  issueId: string
  env: IssueEnvironment
  open: boolean
  onOpenChange: (open: boolean) => void
  machineTitle: string | null
  originLabel: string | null
  /** Whether the machine is offline. Only the last known lines are available then. */
  offline: boolean
  canRestart: boolean
  onRestart: () => void
}

/** The end of an environment's log, read from its machine. */
export function EnvironmentLogDialog(props: EnvironmentLogDialogProps) {
  const { issueId, env, open, onOpenChange, offline, canRestart, onRestart } = props
  const { t } = useT('issues')
  const formatTime = useClockTime()
  const { snapshot, failure, isReading, read } = useEnvironmentLog(issueId, env.id)
  const [filter, setFilter] = useState('')
  const [wrap, setWrap] = useState(true)
  const [follow, setFollow] = useState(true)

  const isReadable = open && !offline
  useEffect(() => {
    if (isReadable) read()
  }, [isReadable, read])

  const canFollow = !offline && isLive(env)
  const waitsToRead = isReadable && canFollow && follow && !isReading && failure === undefined
  useEffect(() => {
    if (!waitsToRead) return undefined
    const timer = setTimeout(read, FOLLOW_INTERVAL)
    return () => clearTimeout(timer)
  }, [waitsToRead, read])

  const text = offline ? (env.excerpt ?? '') : (snapshot?.output ?? '')
  const lines = useMemo(() => linesOf(text), [text])
  const shown = useMemo(() => {
    const wanted = filter.trim().toLowerCase()
    return wanted ? lines.filter((line) => line.text.toLowerCase().includes(wanted)) : lines
  }, [lines, filter])

  const body = useRef<HTMLDivElement>(null)
  const lastTop = useRef(0)
  useLayoutEffect(() => {
    if (follow && shown.length > 0 && body.current) body.current.scrollTop = body.current.scrollHeight
  }, [shown, follow])

  const copy = () =>
    void toastCopied(
      copyText(shown.map((line) => line.text).join('\n')),
      t(($) => $.environments.log.copied),
      t(($) => $.environments.log.copy_failed),
    )
  const emptyText = () => {
    if (offline) return t(($) => $.environments.log.offline_empty)
    if (failure !== undefined && lines.length === 0) return undefined
    if (!snapshot) return t(($) => $.environments.log.loading)
    return lines.length === 0 ? t(($) => $.environments.log.empty) : t(($) => $.environments.log.no_match)
  }
  return (
    <Dialog open={open} isChanged={false} onOpenChange={onOpenChange}>
      <DialogContent className="flex h-[min(44rem,85dvh)] flex-col gap-3 sm:max-w-3xl">
        <LogHeader {...props} />
        <div className="flex items-center gap-1">
          <Input
            value={filter}
            onChange={(event) => setFilter(event.target.value)}
            placeholder={t(($) => $.environments.log.filter)}
            aria-label={t(($) => $.environments.log.filter)}
            className="mr-auto max-w-64"
          />
          <Toggle size="sm" pressed={wrap} onPressedChange={setWrap}>
            {t(($) => $.environments.log.wrap)}
          </Toggle>
          {canFollow && (
            <Toggle size="sm" pressed={follow} onPressedChange={setFollow}>
              {t(($) => $.environments.log.follow)}
            </Toggle>
          )}
          <Button variant="ghost" size="sm" disabled={shown.length === 0} onClick={copy}>
            <Copy size={14} />
            {t(($) => $.environments.log.copy)}
          </Button>
        </div>
        {offline && (
          <Banner>
            {env.excerpt ? t(($) => $.environments.log.offline_excerpt) : t(($) => $.environments.offline_hint)}
          </Banner>
        )}
        {failure !== undefined && !offline && (
          <Banner isFailure>{t(($) => $.environments.log.failed, { error: failure })}</Banner>
        )}
        <div
          ref={body}
          role="log"
          aria-live="off"
          aria-label={t(($) => $.environments.log.title, { name: environmentTitle(env) })}
          // Focusable, so that it can be scrolled by keyboard.
          // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
          tabIndex={0}
          onWheel={(event) => {
            if (event.deltaY < 0) setFollow(false)
          }}
          // Scrolling up by keyboard or scrollbar stops following the log. If the log gets shorter, the browser also
          // scrolls up, but then the end of the log stays in view.
          onScroll={({ currentTarget: { scrollTop, scrollHeight, clientHeight } }) => {
            if (scrollTop < lastTop.current && scrollHeight - scrollTop - clientHeight > 1) setFollow(false)
            lastTop.current = scrollTop
          }}
          className="min-h-0 flex-1 overflow-auto overscroll-contain rounded-md border border-border bg-surface-sunken py-2 font-mono text-caption"
        >
          <div className={cn(!wrap && 'w-max min-w-full')}>
            {shown.map(({ number, text: line, level }) => (
              <div key={number} data-level={level} className="flex min-h-4 gap-3 px-3">
                {/* Generated content, so that copied lines don't include the numbers. */}
                <span
                  aria-hidden
                  data-number={number}
                  className="w-8 flex-none text-right text-faint-foreground tabular-nums before:content-[attr(data-number)]"
                />
                <span
                  className={cn(
                    wrap ? 'min-w-0 wrap-anywhere whitespace-pre-wrap' : 'whitespace-pre',
                    level === 'error' && 'text-destructive',
                    level === 'warn' && 'text-warning',
                  )}
                >
                  {line}
                </span>
              </div>
            ))}
          </div>
          {shown.length === 0 && <p className="px-3 font-sans text-muted-foreground">{emptyText()}</p>}
          {env.ended_at && !filter.trim() && lines.length > 0 && (
            <p className="mx-3 mt-2 border-t border-border pt-2 font-sans text-muted-foreground">
              <EndText env={env} time={formatTime(env.ended_at, true)} />
            </p>
          )}
        </div>
        <div className="flex min-h-(--button-height-sm) items-center gap-1 text-caption text-muted-foreground">
          <span className="mr-auto">
            {snapshot &&
              !offline &&
              t(($) => $.environments.log.footer, { count: lines.length, time: formatTime(snapshot.readAt) })}
          </span>
          {!offline && (
            <Button variant="ghost" size="sm" loading={isReading} onClick={read}>
              <RefreshCw size={14} />
              {t(($) => $.environments.log.refresh)}
            </Button>
          )}
          {canRestart && (
            <Button variant="outline" size="sm" onClick={onRestart}>
              <RotateCcw size={14} />
              {t(($) => $.environments.restart)}
            </Button>
          )}
        </div>
      </DialogContent>
    </Dialog>
  )
}

/** Lines with their numbers in the whole log. */
function linesOf(text: string) {
  const lines = text.replace(/\n$/, '')
  if (!lines) return []
  const texts = lines.split('\n')
  const levels = classifyLogLines(texts)
  return texts.map((line, at) => ({ number: at + 1, text: line, level: levels[at] }))
}

function useClockTime() {
  const locale = useLocale()
  return (time: string, withSeconds = false) =>
    new Date(time).toLocaleTimeString(locale, {
      hour: '2-digit',
      minute: '2-digit',
      ...(withSeconds && { second: '2-digit' }),
      hourCycle: 'h23',
    })
}

function LogHeader({ env, machineTitle, originLabel }: EnvironmentLogDialogProps) {
  const { t } = useT('issues')
  const code = exitCode(env)
  const about = [code ? t(($) => $.environments.exit_code, { code }) : '', machineTitle, originLabel]
  const stateClass = { exited: 'text-destructive', running: 'text-success' }[env.state]
  return (
    <DialogHeader>
      <DialogTitle className="flex items-center gap-2">
        <Server size={16} aria-hidden className={cn('flex-none', env.state === 'exited' && 'text-destructive')} />
        <span className="min-w-0 truncate">{t(($) => $.environments.log.title, { name: environmentTitle(env) })}</span>
      </DialogTitle>
      <DialogDescription className="text-caption">
        <span className={stateClass}>{environmentStateLabel(env.state, t)}</span>
        {about.filter(Boolean).map((part) => ` · ${part}`)}
      </DialogDescription>
    </DialogHeader>
  )
}

const Banner = ({ isFailure = false, children }: { isFailure?: boolean; children: ReactNode }) => (
  <p
    role={isFailure ? 'alert' : undefined}
    className={cn(
      'rounded-md px-3 py-2 text-caption',
      isFailure ? 'bg-destructive-wash text-destructive' : 'bg-muted text-muted-foreground',
    )}
  >
    {children}
  </p>
)

function EndText({ env, time }: { env: IssueEnvironment; time: string }) {
  const { t } = useT('issues')
  const code = exitCode(env)
  if (env.state === 'stopped') return t(($) => $.environments.log.stopped_divider, { time })
  if (code) return t(($) => $.environments.log.exit_divider_code, { time, code })
  return t(($) => $.environments.log.exit_divider, { time })
}
