import { useT } from '@quorvel/core/lib/use-t.ts'
import { Popover, PopoverContent } from '@quorvel/ui/components/popover.tsx'
import { useState } from 'react'
import type { Release } from './releases.ts'
import { useWhatsNew } from './use-whats-new.ts'
import { WhatsNewPanel } from './whats-new-panel.tsx'

const EMPTY_VERSIONS: ReadonlySet<string> = new Set()

export interface WhatsNewMenu {
  /** Whether there is any release to list. */
  available: boolean
  newestUnread: string | undefined
  releases: readonly Release[]
  open: boolean
  setOpen: (open: boolean) => void
  /** The releases that were unread when the panel opened. Opening it marks them as seen, so the current unread list is empty. */
  unreadVersions: ReadonlySet<string>
  show: () => void
}

export function useWhatsNewMenuPanel(): WhatsNewMenu {
  const { visible, unread, markSeen } = useWhatsNew()
  const [open, setOpen] = useState(false)
  const [unreadVersions, setUnreadVersions] = useState(EMPTY_VERSIONS)
  return {
    available: visible.length > 0,
    newestUnread: unread[0]?.version,
    releases: visible,
    open,
    setOpen,
    unreadVersions,
    show: () => {
      setUnreadVersions(new Set(unread.map(({ version }) => version)))
      setOpen(true)
      void markSeen()
    },
  }
}

interface WhatsNewMenuPanelProps {
  panel: WhatsNewMenu
  /** The button of the help menu, beside which the panel opens. */
  anchor: Element | null
}

export function WhatsNewMenuPanel({ panel, anchor }: WhatsNewMenuPanelProps) {
  const { t } = useT('layout')
  return (
    <Popover open={panel.open} onOpenChange={panel.setOpen}>
      <PopoverContent
        aria-label={t(($) => $.whats_new.panel.title)}
        anchor={anchor}
        side="right"
        align="end"
        sideOffset={8}
        className="w-100 gap-0 p-0"
      >
        <WhatsNewPanel
          releases={panel.releases}
          unreadVersions={panel.unreadVersions}
          onClose={() => panel.setOpen(false)}
        />
      </PopoverContent>
    </Popover>
  )
}
