/*
 * Draws the rows of the block menu that match the typed query and tells its owner which one was
 * accepted. Clicks go through the rows, while keys arrive through the handle in `ref`, because the
 * focus stays in the text. Both end in `command`.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Kbd } from '@quorvel/ui/components/kbd.tsx'
import { useImperativeHandle, type Ref } from 'react'
import { handleListKey } from '../popup/handle-list-key.ts'
import type { SuggestionListHandle } from '../popup/popup-options.ts'
import { SuggestionList, SuggestionRow } from '../popup/suggestion-list.tsx'
import { useHighlightedRow } from '../popup/use-highlighted-row.ts'
import { filterBlockMenuItems, type BlockKind, type BlockMenuItem } from './block-kinds.ts'

export interface BlockInsertListProps {
  items: BlockMenuItem[]
  /**
   * The typed text for which the list was last rendered. It can lag behind the document.
   */
  query: string
  command: (item: BlockMenuItem) => void
  ref?: Ref<SuggestionListHandle>
}

export function BlockInsertList({ items, query, command, ref }: BlockInsertListProps) {
  const { t } = useT('editor')
  const labelOf = (kind: BlockKind) => t(($) => $.block_menu.blocks[kind])
  const rows = filterBlockMenuItems(items, query, labelOf)
  const [highlighted, highlight] = useHighlightedRow(rows, ({ kind }) => kind)

  // Without a dependency list, the handle is renewed after every render and sees the current rows.
  useImperativeHandle(ref, () => ({
    onKeyDown: ({ event, view, range }) => {
      // The list may not have rendered for the last letter when a fast typist presses Enter. So the query is read from the
      // document.
      const typed = view.state.doc.textBetween(range.from + 1, range.to)
      const liveRows = typed === query ? rows : filterBlockMenuItems(items, typed, labelOf)
      // The old highlight may not be among the new rows. If "h" was rendered and the document says
      // "hr", Enter takes the first match for "hr".
      const cursor = { rows: liveRows, highlighted: typed === query ? highlighted : liveRows[0] }
      return handleListKey(event, { ...cursor, highlight, accept: command })
    },
  }))

  // Must stay below the hooks, which have to run even when nothing matches.
  if (rows.length === 0) return null
  return (
    <SuggestionList kind="block" aria-label={t(($) => $.block_menu.label)} className="[--list-height:320px]">
      {rows.map((item) => {
        const { kind, icon: Icon, shortcut } = item
        return (
          <SuggestionRow
            key={kind}
            isHighlighted={item === highlighted}
            onHighlight={() => highlight(item)}
            onAccept={() => command(item)}
          >
            <Icon size={16} />
            <span className="truncate">{labelOf(kind)}</span>
            {shortcut && <Kbd className="ml-auto font-mono">{shortcut}</Kbd>}
          </SuggestionRow>
        )
      })}
    </SuggestionList>
  )
}
