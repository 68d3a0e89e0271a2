import { useInboxFilterStore } from '@quorvel/core/inbox/filters/inbox-filter-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { InboxFilters } from '@quorvel/core/inbox/filters/inbox-filters.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { X } from 'lucide-react'
import { ChipSpan } from '../../issues/filters/chips/chip-span.tsx'
import { LastWhileOpen } from '../../popups/last-while-open.tsx'
import { usePresence } from '../../popups/use-presence.ts'
import { useInboxFilterChips } from './use-inbox-filter-chips.tsx'

/** Shows the active filters of an inbox list. Renders nothing if there are none. */
export function InboxFilterChipsBar({ wsId, filters }: { wsId: string; filters: InboxFilters }) {
  const { t } = useT('inbox')
  const chips = useInboxFilterChips(wsId, filters)
  const clearFilters = useInboxFilterStore((state) => state.clearFilters)
  const isFiltered = chips.length > 0
  const { ref, presence } = usePresence<HTMLDivElement>(isFiltered)
  if (presence === null) return null
  const clear = t(($) => $.filters.clear)
  return (
    <div
      ref={ref}
      data-slot="inbox-filter-chips"
      data-presence={presence}
      inert={!isFiltered}
      className="mb-2 grid flex-none grid-rows-[1fr] transition-[grid-template-rows,opacity,margin] duration-fast ease-out data-[presence=entering]:starting:mb-0 data-[presence=entering]:starting:grid-rows-[0fr] data-[presence=entering]:starting:opacity-0 data-[presence=leaving]:mb-0 data-[presence=leaving]:grid-rows-[0fr] data-[presence=leaving]:opacity-0 data-[presence=leaving]:duration-micro data-[presence=leaving]:ease-in motion-reduce:transition-none"
    >
      <LastWhileOpen open={isFiltered}>
        <div className="min-h-0 overflow-hidden">
          <div className="flex items-start gap-1 px-3">
            <div className="flex min-w-0 flex-1 flex-wrap items-center gap-1">
              {chips.map((chip) => (
                <ChipSpan key={chip.key} chip={chip} compact />
              ))}
            </div>
            <Button variant="ghost" size="icon-xs" aria-label={clear} title={clear} onClick={() => clearFilters(wsId)}>
              <X />
            </Button>
          </div>
        </div>
      </LastWhileOpen>
    </div>
  )
}
