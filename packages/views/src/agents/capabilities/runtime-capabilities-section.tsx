import { askableRuntimeId, capabilityNotice, type CapabilityNotice } from '@quorvel/core/runtimes/capability-notice.ts'
import { runtimeCapabilitiesOptions, type RuntimeCapabilities } from '@quorvel/core/runtimes/local-skills.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { useQuery } from '@tanstack/react-query'
import { RefreshCw } from 'lucide-react'
import type { ReactNode } from 'react'
import { ObjectSectionCard } from '../../layout/object-page/object-section.tsx'
import { CapabilitySection, RuntimeNotice, type CapabilitySectionProps } from './capability-section.tsx'

interface RuntimeCapabilitiesSectionProps<Item> extends Pick<CapabilitySectionProps, 'title' | 'description'> {
  runtime: AgentRuntime | undefined
  currentUserId: string | null
  refreshLabel: string
  /** The text that explains why there is no list. */
  noticeText: (notice: CapabilityNotice) => string
  /** Returns the skills or the tool servers, or false if the runtime can't list them. */
  itemsOf: (capabilities: RuntimeCapabilities) => readonly Item[] | false
  /** Renders a row. */
  children: (item: Item, index: number) => ReactNode
}

/** Lists the skills or tool servers of a runtime's machine. They are requested when the section opens. */
export function RuntimeCapabilitiesSection<Item>({
  runtime,
  currentUserId,
  refreshLabel,
  noticeText,
  itemsOf,
  children,
  ...section
}: RuntimeCapabilitiesSectionProps<Item>) {
  const askedId = askableRuntimeId(runtime, currentUserId)
  const { data, isLoading, isFetching, error, refetch } = useQuery(runtimeCapabilitiesOptions(askedId))
  const items = askedId !== null && data && itemsOf(data)
  const notice = capabilityNotice({
    runtime,
    userId: currentUserId,
    isLoading: askedId !== null && isLoading,
    error: askedId === null ? null : error,
    isSupported: Boolean(items),
    isEmpty: items ? items.length === 0 : true,
  })
  return (
    <CapabilitySection
      {...section}
      action={
        askedId !== null && (
          <IconButton label={refreshLabel} disabled={isFetching} focusableWhenDisabled onClick={() => void refetch()}>
            <RefreshCw className={cn(isFetching && 'motion-safe:animate-spin')} />
          </IconButton>
        )
      }
    >
      {notice ? (
        <RuntimeNotice text={noticeText(notice)} loading={notice === 'runtime_discovering'} />
      ) : (
        <ObjectSectionCard>{items && items.map((item, index) => children(item, index))}</ObjectSectionCard>
      )}
    </CapabilitySection>
  )
}
