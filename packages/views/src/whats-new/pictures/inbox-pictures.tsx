/*
 * Draws three still pictures of the inbox: snoozing an item, the tabs, and sorting items from a
 * menu or the keyboard. Rows are placeholder bars from `pieces.tsx`, while labels are translated,
 * and the snooze times are computed by the inbox's own functions rather than written down here.
 */
import { formatSnoozeTime } from '@quorvel/core/inbox/format-snooze-time.ts'
import { inboxSnoozeOptions } from '@quorvel/core/inbox/filters/snooze.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { Kbd } from '@quorvel/ui/components/kbd.tsx'
import { AlarmClock, Archive, ChevronDown, Clock, MailOpen, Trash2, type LucideIcon } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { InboxRowArt, Menu, MenuItem, Surface } from './pieces.tsx'
import { SNOOZE_PRESETS_SHOWN } from './samples.ts'

/**
 * The count is given by the picture and not derived from the rows below it, so a change to the
 * rows does not update it.
 */
function InboxHead({ count }: { count: number }) {
  const { t } = useT('layout')
  return (
    <div className="flex h-8 items-center gap-1 px-2 font-medium">
      {t(($) => $.nav.inbox)}
      <ChevronDown size={12} className="text-muted-foreground" />
      <span className="ml-auto text-muted-foreground tabular-nums">{count}</span>
    </div>
  )
}

export function SnoozeArt() {
  const { t } = useT('inbox')
  const locale = useLocale()
  // The initializer runs on mount, so later renders keep the same moment. The options and their
  // formatted times are both derived from it and therefore agree with each other.
  const [now] = useState(() => new Date())
  // The options are filtered before they are mapped, so index 0 is the first one shown and the
  // highlight lands on a visible row even if earlier presets were dropped.
  return (
    <>
      <Surface className="top-5 left-5 h-60 w-72 p-1">
        <InboxHead count={2} />
        <InboxRowArt title={96} detail={132} agent active />
        <InboxRowArt title={118} detail={88} />
        <InboxRowArt title={72} detail={120} agent />
      </Surface>
      <Menu className="top-7 right-4 w-58">
        <div className="px-2 pt-1 pb-1.5 text-muted-foreground">{t(($) => $.snooze.menu_title)}</div>
        {inboxSnoozeOptions(now)
          .filter(({ preset }) => SNOOZE_PRESETS_SHOWN.has(preset))
          .map(({ preset, until }, index) => (
            <MenuItem key={preset} icon={Clock} active={index === 0} detail={formatSnoozeTime(until, now, locale)}>
              {t(($) => $.snooze[preset])}
            </MenuItem>
          ))}
      </Menu>
    </>
  )
}

/**
 * The icon is optional: the inbox tab goes without one and puts a number after its title instead.
 */
const Tab = ({ icon: Icon, selected, children }: { icon?: LucideIcon; selected?: boolean; children: ReactNode }) => (
  <span
    className={cn(
      'flex h-7 items-center gap-1.5 rounded-[6px] px-2 whitespace-nowrap',
      selected ? 'bg-surface-selected font-medium' : 'text-muted-foreground',
    )}
  >
    {Icon && <Icon size={13} />}
    {children}
  </span>
)

export function InboxTabsArt() {
  const { t } = useT('inbox')
  return (
    <Surface className="top-6 left-6 h-60 w-[420px] p-1.5">
      <div className="mb-1 flex gap-1 border-b pb-1.5">
        <Tab selected>
          {t(($) => $.page.title)}
          <span className="text-brand tabular-nums">3</span>
        </Tab>
        <Tab icon={AlarmClock}>{t(($) => $.list.snoozed_title)}</Tab>
        <Tab icon={Archive}>{t(($) => $.list.archived_title)}</Tab>
      </div>
      <InboxRowArt title={140} detail={190} agent active />
      <InboxRowArt title={112} detail={164} />
      <InboxRowArt title={156} detail={120} agent />
    </Surface>
  )
}

/**
 * The menu fits the frame of 176px with little to spare. It starts at 64px and is 103px tall:
 * three rows of 28px, 9px for the divider, 8px of padding and 2px of border. It ends at 167px, so
 * a fourth row would be cut off.
 */
export function InboxTriageArt() {
  const { t } = useT('inbox')
  return (
    <>
      <Surface className="top-5 left-5 h-60 w-56 p-1">
        <InboxHead count={3} />
        <InboxRowArt title={104} detail={140} agent />
        <InboxRowArt title={86} detail={124} active />
        <InboxRowArt title={122} detail={96} agent />
      </Surface>
      <Menu className="top-16 right-5 w-44">
        <MenuItem icon={MailOpen} active>
          {t(($) => $.context_menu.mark_unread)}
        </MenuItem>
        <MenuItem icon={Archive}>{t(($) => $.context_menu.archive)}</MenuItem>
        <div className="my-1 border-t" />
        <MenuItem icon={Trash2} danger>
          {t(($) => $.context_menu.delete)}
        </MenuItem>
      </Menu>
      {/* Leaves space for the card's close button in the corner. */}
      <span className="absolute top-5 right-13 flex gap-1">
        {['J', 'K', 'U'].map((key) => (
          <Kbd key={key} size="md" compact className="border-transparent bg-popover text-popover-foreground">
            {key}
          </Kbd>
        ))}
      </span>
    </>
  )
}
