import { isRecord } from '@quorvel/core/lib/is-record.ts'
import { createLogger } from '@quorvel/core/logger.ts'
import { defaultStorage } from '@quorvel/core/platform/storage.ts'
import { partitionStable } from '@quorvel/core/search/partition-results.ts'
import { mentionItemKey, type MentionItem } from './mention-item.ts'

const MAX_ENTRIES = 200

/** When each item was last mentioned, by key. */
export type RecencyMap = Record<string, number>

const logger = createLogger('mentions')
const placeOf = (ws: string) => `quorvel:mention-recency:${ws}`

export function getRecencyMap(ws: string | null): RecencyMap {
  if (!ws) return {}
  try {
    const kept: unknown = JSON.parse(defaultStorage.getItem(placeOf(ws)) ?? '{}')
    if (!isRecord(kept)) return {}
    return Object.fromEntries(
      Object.entries(kept).filter((entry): entry is [string, number] => Number.isFinite(entry[1])),
    )
  } catch {
    return {}
  }
}

export function recordMentionUsage(ws: string | null, item: MentionItem): void {
  if (!ws) return
  const entries = Object.entries({ ...getRecencyMap(ws), [mentionItemKey(item)]: Date.now() })
  const latest = entries.toSorted(([, a], [, b]) => b - a).slice(0, MAX_ENTRIES)
  try {
    defaultStorage.setItem(placeOf(ws), JSON.stringify(Object.fromEntries(latest)))
  } catch (error) {
    // Losing this only affects the order of the menu, so logging it is enough.
    logger.warn('the last mention could not be remembered', error)
  }
}

const { compare } = new Intl.Collator()

/** Sorts by last mention, then by name. Most of thousands of people were never mentioned, so they are compared by name only. */
export function sortUserItemsByRecency(items: readonly MentionItem[], recency: RecencyMap): MentionItem[] {
  const timeOf = (item: MentionItem) => recency[mentionItemKey(item)] ?? 0
  const [recent, others] = partitionStable(items, (item) => timeOf(item) > 0)
  const byName = (a: MentionItem, b: MentionItem) => compare(a.label, b.label)
  return [...recent.toSorted((a, b) => timeOf(b) - timeOf(a) || byName(a, b)), ...others.toSorted(byName)]
}
