import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { createShortcutChord } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import { IconButton, type IconButtonProps } from '@quorvel/ui/components/icon-button.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { ChevronLeft, ChevronRight, type LucideIcon } from 'lucide-react'
import { ShortcutKeycaps } from '../../layout/keycaps/shortcut-keycaps.tsx'

interface ChromeButtonProps extends Omit<IconButtonProps, 'shortcut'> {
  /** The key that does the same: one letter, or the name of a key. */
  shortcutKey?: string
  /** For what is on or off. */
  pressed?: boolean
  busy?: boolean
}

/** A button of the viewer's bar. */
export function ChromeButton({ shortcutKey, pressed, busy = false, className, children, ...props }: ChromeButtonProps) {
  return (
    <IconButton
      tooltipSide="bottom"
      shortcut={
        shortcutKey && <ShortcutKeycaps decorative shortcut={createShortcutChord(shortcutKey)} className="ml-1.5" />
      }
      aria-keyshortcuts={shortcutKey}
      aria-pressed={pressed}
      aria-busy={busy || undefined}
      className={cn('size-9 @md/bar:size-8', pressed && 'bg-accent text-accent-foreground', className)}
      {...props}
      disabled={props.disabled || busy}
    >
      {busy ? <Spinner /> : children}
    </IconButton>
  )
}

interface ChromeSegmentedProps<Value extends string> {
  label: string
  value: Value
  options: readonly { value: Value; label: string; icon: LucideIcon }[]
  onChange: (value: Value) => void
  disabled?: boolean
}

/** Chooses one of a few views of a file. Where the bar is wide, the views are named. */
export const ChromeSegmented = <Value extends string>({
  label,
  value,
  options,
  onChange,
  disabled = false,
}: ChromeSegmentedProps<Value>) => (
  <div role="group" aria-label={label} className="flex flex-none gap-0.5 rounded-button bg-muted p-0.5">
    {options.map(({ value: option, label: name, icon: Icon }) => (
      <TooltipHint key={option} label={name} side="bottom">
        <button
          type="button"
          aria-label={name}
          aria-pressed={option === value}
          disabled={disabled}
          className="flex h-7 items-center gap-1.5 rounded-[calc(var(--button-radius)-2px)] px-2 text-caption font-medium text-muted-foreground hover:text-foreground disabled:opacity-50 aria-pressed:bg-surface aria-pressed:text-foreground"
          onClick={() => onChange(option)}
        >
          <Icon size={16} />
          <span className="hidden @min-[100rem]/bar:inline">{name}</span>
        </button>
      </TooltipHint>
    ))}
  </div>
)

/** Where the open file stands among the files of its page. */
export interface PreviewPaging {
  /** Counted from 0. */
  index: number
  total: number
  /** Absent at the first file. */
  onPrev?: (() => void) | undefined
  /** Absent at the last file. */
  onNext?: (() => void) | undefined
}

export function SequencePager({ index, total, onPrev, onNext }: PreviewPaging) {
  const { t } = useT('editor')
  return (
    <div className="flex flex-none items-center gap-1">
      <SequenceButton direction="previous" onClick={onPrev} />
      <span
        aria-live="polite"
        className="min-w-14 text-center text-label whitespace-nowrap text-muted-foreground tabular-nums"
      >
        {t(($) => $.attachment.sequence_position, { index: index + 1, total })}
      </span>
      <SequenceButton direction="next" onClick={onNext} />
    </div>
  )
}

interface SequenceButtonProps {
  direction: 'previous' | 'next'
  onClick: (() => void) | undefined
}

function SequenceButton({ direction, onClick }: SequenceButtonProps) {
  const { t } = useT('editor')
  const isNext = direction === 'next'
  return (
    <ChromeButton
      label={isNext ? t(($) => $.attachment.next) : t(($) => $.attachment.previous)}
      shortcutKey={isNext ? 'ArrowRight' : 'ArrowLeft'}
      disabled={!onClick}
      onClick={onClick}
    >
      {isNext ? <ChevronRight size={18} /> : <ChevronLeft size={18} />}
    </ChromeButton>
  )
}
