import { inboxRowKey } from '@quorvel/core/inbox/filters/inbox-rows.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useMemo, useState, type ReactNode } from 'react'
import { WindowedStack } from '../../windowing/windowed-stack.tsx'
import { INBOX_LIST } from './row-styles.ts'

/** Row heights without theme or larger text. Each rendered row is measured. */
const ROW_ESTIMATE = { compact: 32, full: 54 }
const MARGIN_PX = 400

interface VirtualInboxListProps {
  items: readonly InboxItem[]
  compact: boolean
  rowProps: (item: InboxItem) => { [mark: `data-${string}`]: string }
  renderRow: (item: InboxItem) => ReactNode
}

/** A long inbox within the scroll of its panel. Only the rows in sight are rendered, and the sections below keep their place. */
export function VirtualInboxList({ items, compact, rowProps, renderRow }: VirtualInboxListProps) {
  const [heights] = useState(() => ({ compact: new Map<string, number>(), full: new Map<string, number>() }))
  const layout = compact ? 'compact' : 'full'
  const keys = useMemo(() => items.map(inboxRowKey), [items])
  return (
    <div role="list" data-sidebar-list={INBOX_LIST}>
      <WindowedStack
        keys={keys}
        heights={heights[layout]}
        estimate={() => ROW_ESTIMATE[layout]}
        margin={MARGIN_PX}
        isOneOfSeveral
      >
        {(index) => {
          const item = items[index]
          return (
            item && (
              <div role="listitem" data-index={index} {...rowProps(item)}>
                {renderRow(item)}
              </div>
            )
          )
        }}
      </WindowedStack>
    </div>
  )
}
