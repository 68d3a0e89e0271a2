import { useQuery } from '@tanstack/react-query'
import { useLayoutEffect, useMemo } from 'react'
import type { InboxFilters } from '../filters/inbox-filters.ts'
import type { InboxItem } from '../../types/inbox.ts'
import { inboxRowKey } from '../filters/inbox-rows.ts'
import { snoozedInboxOptions } from '../inbox-list.ts'
import { useInboxSelectionStore } from '../inbox-selection-store.ts'
import { keepOpenInboxRow, type KeptRows } from './keep-open-row.ts'

/**
 * Keeps the open row in its place when something removes it from `rows`, until the reader opens another one. Lists with
 * the same rows should use the same `list` name. Pass `enabled: false` if the open issue isn't from this list.
 */
export function useKeptOpenInboxRow(
  ws: string,
  list: string,
  rows: readonly InboxItem[],
  notifications: readonly InboxItem[],
  openKey: string | null,
  filters: InboxFilters,
  enabled = true,
): KeptRows {
  const key = enabled ? openKey : null
  const index = key === null ? -1 : rows.findIndex((row) => inboxRowKey(row) === key)
  const item = rows[index]
  const held = useInboxSelectionStore((state) => (enabled ? state.heldRows[`${ws}:${list}`] : undefined))
  const isLeft = useInboxSelectionStore((state) => key !== null && state.leftRowKeyByWorkspace[ws] === key)
  const { data: snoozed } = useQuery({ ...snoozedInboxOptions(ws), enabled: enabled && ws !== '' })

  useLayoutEffect(() => {
    if (ws && key !== null && item && !isLeft)
      useInboxSelectionStore.getState().holdRow(ws, list, { key, item, index, filters })
  }, [ws, list, key, item, index, filters, isLeft])

  return useMemo(
    () =>
      isLeft ? { rows, kept: null } : keepOpenInboxRow(rows, notifications, held, key, filters, snoozed && { snoozed }),
    [isLeft, rows, notifications, held, key, filters, snoozed],
  )
}
