import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { createShortcutChord } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import { IconButton, type IconButtonProps } from '@quorvel/ui/components/icon-button.tsx'
import { SegmentIndicator } from '@quorvel/ui/components/segment-indicator.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { ChevronLeft, ChevronRight, type LucideIcon } from 'lucide-react'
import { ShortcutKeycaps } from '../../layout/keycaps/shortcut-keycaps.tsx'

interface ChromeButtonProps extends Omit<IconButtonProps, 'shortcut'> {
  /** The keyboard shortcut for the same action: a letter or the name of a key. */
  shortcutKey?: string
  /** Whether the button is pressed. Only for buttons that switch something on or off. */
  pressed?: boolean
  busy?: boolean
}

/** A button in the viewer's toolbar. */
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

/** Switches between different views of a file. If the toolbar is wide enough, the views have text labels. */
export const ChromeSegmented = <Value extends string>({
  label,
  value,
  options,
  onChange,
  disabled = false,
}: ChromeSegmentedProps<Value>) => (
  <div
    role="group"
    aria-label={label}
    className="relative isolate flex flex-none gap-0.5 rounded-button bg-muted p-0.5 [anchor-scope:--chosen]"
  >
    <SegmentIndicator />
    {options.map(({ value: option, label: name, icon: Icon }) => (
      <TooltipHint key={option} label={name} side="bottom">
        <button
          type="button"
          aria-label={name}
          aria-pressed={option === value}
          disabled={disabled}
          className="flex h-7 items-center gap-1.5 rounded-[calc(var(--button-radius)-2px)] px-2 text-caption font-medium text-muted-foreground hover:text-foreground disabled:opacity-50 aria-pressed:text-foreground aria-pressed:[anchor-name:--chosen]"
          onClick={() => onChange(option)}
        >
          <Icon size={16} />
          <span className="hidden @min-[100rem]/bar:inline">{name}</span>
        </button>
      </TooltipHint>
    ))}
  </div>
)

/** The position of the open file among all files of the page. */
export interface PreviewPaging {
  /** The file's position, starting at 0. */
  index: number
  total: number
  /** Opens the previous file. Undefined for the first one. */
  onPrev?: (() => void) | undefined
  /** Opens the next file. Undefined for the last one. */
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
