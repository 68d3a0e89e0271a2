import { formatSnoozeTime } from '@quorvel/core/inbox/format-snooze-time.ts'
import { inboxSnoozeOptions } from '@quorvel/core/inbox/filters/snooze.ts'
import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  type DropdownMenuContentProps,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuShortcut,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { CalendarClock, ChevronRight, Clock, Undo2 } from 'lucide-react'
import { useEffect, useRef, useState, type ReactElement, type RefObject } from 'react'
import { AnchoredMenu } from '../../menus/anchored-menu.tsx'

const SnoozeTimePicker = lazyComponent(
  () => import('./snooze-time-picker.tsx'),
  () => <div className="h-96 w-64" />,
)

interface InboxSnoozeMenuProps extends Pick<DropdownMenuContentProps, 'side' | 'align'> {
  open: boolean
  onOpenChange: (open: boolean) => void
  trigger: ReactElement | RefObject<HTMLElement | null>
  /** The element next to which the menu opens. Defaults to the trigger. Only supported if `trigger` is a ref. */
  anchor?: RefObject<HTMLElement | null>
  /** Whether the issue is already snoozed. The menu then changes the time, and can also end the snooze. */
  snoozed?: boolean
  onSnooze: (until: Date) => void
  onUnsnooze?: () => void
}

/**
 * The menu for choosing when a snooze ends. The caller controls whether it is open, so that a shortcut can open it. Rows render the button
 * themselves and pass a ref, so that each row only mounts a menu on first use.
 */
export function InboxSnoozeMenu({
  open,
  onOpenChange,
  trigger,
  anchor,
  snoozed = false,
  onSnooze,
  onUnsnooze,
  side = 'bottom',
  align = 'end',
}: InboxSnoozeMenuProps) {
  const { t } = useT('inbox')
  // Mounted on each opening, so that the offered times are relative to the current time.
  const body = (
    <SnoozeMenuBody
      snoozed={snoozed}
      onUnsnooze={onUnsnooze}
      onSnooze={onSnooze}
      onPicked={(until) => {
        onSnooze(until)
        onOpenChange(false)
      }}
    />
  )
  if ('current' in trigger)
    return (
      <AnchoredMenu open={open} onOpenChange={onOpenChange}>
        <DropdownMenuContent
          aria-label={t(($) => $.snooze.menu_title)}
          {...{ side, align }}
          anchor={anchor ?? trigger}
          finalFocus={trigger}
          className="w-auto"
        >
          {body}
        </DropdownMenuContent>
      </AnchoredMenu>
    )
  return (
    <DropdownMenu open={open} onOpenChange={onOpenChange}>
      <DropdownMenuTrigger render={trigger} />
      <DropdownMenuContent {...{ side, align }} className="w-auto">
        {body}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

interface SnoozeChoicesProps {
  now: Date
  snoozed: boolean
  onSnooze: (until: Date) => void
  onUnsnooze: (() => void) | undefined
  onPick: () => void
}

function SnoozeMenuBody({
  onPicked,
  ...choices
}: Omit<SnoozeChoicesProps, 'now' | 'onPick'> & { onPicked: (until: Date) => void }) {
  const [now] = useState(() => new Date())
  const [isPicking, setPicking] = useState(false)
  return isPicking ? (
    <SnoozeTimePicker now={now} onBack={() => setPicking(false)} onSnooze={onPicked} />
  ) : (
    <SnoozeChoices now={now} {...choices} onPick={() => setPicking(true)} />
  )
}

function SnoozeChoices({ now, snoozed, onSnooze, onUnsnooze, onPick }: SnoozeChoicesProps) {
  const { t } = useT('inbox')
  const locale = useLocale()
  const choices = useRef<HTMLDivElement>(null)
  // Base UI focuses the first item only if the menu was opened by a key on its button. A shortcut can open it, too.
  useEffect(() => choices.current?.querySelector<HTMLElement>('[role=menuitem]')?.focus(), [])
  return (
    <div ref={choices} className="w-64">
      {snoozed && onUnsnooze && (
        <>
          <DropdownMenuItem onClick={onUnsnooze}>
            <Undo2 />
            {t(($) => $.snooze.unsnooze)}
          </DropdownMenuItem>
          <DropdownMenuSeparator />
        </>
      )}
      <DropdownMenuGroup>
        <DropdownMenuLabel>
          {snoozed ? t(($) => $.snooze.change_time) : t(($) => $.snooze.menu_title)}
        </DropdownMenuLabel>
        {inboxSnoozeOptions(now).map(({ preset, until }) => (
          <DropdownMenuItem key={preset} onClick={() => onSnooze(until)}>
            <Clock />
            {t(($) => $.snooze[preset])}
            <DropdownMenuShortcut className="text-caption tracking-normal tabular-nums">
              {formatSnoozeTime(until, now, locale)}
            </DropdownMenuShortcut>
          </DropdownMenuItem>
        ))}
      </DropdownMenuGroup>
      <DropdownMenuSeparator />
      <DropdownMenuItem closeOnClick={false} onClick={onPick}>
        <CalendarClock />
        {t(($) => $.snooze.pick_time)}
        <ChevronRight className="ml-auto" />
      </DropdownMenuItem>
      <DropdownMenuSeparator />
      <p className="px-2 py-1.5 text-caption text-pretty text-muted-foreground">{t(($) => $.snooze.hint)}</p>
    </div>
  )
}
