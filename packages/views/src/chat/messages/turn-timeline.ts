import type { TaskMessage } from '@quorvel/core/types/task.ts'
import { buildTimeline, type TranscriptItem } from '../../runs/transcript/build-timeline.ts'

export type TransformContent = (text: string) => string

const noItems: TranscriptItem[] = []

/** Applies `transformContent` to the texts that an agent wrote. Other items aren't changed. */
const transformTimeline = (
  timeline: TranscriptItem[],
  transformContent: TransformContent | undefined,
): TranscriptItem[] =>
  transformContent
    ? timeline.map((item) =>
        item.type === 'text' && item.content ? { ...item, content: transformContent(item.content) } : item,
      )
    : timeline

export const timelineOf = (
  messages: readonly TaskMessage[] | undefined,
  transformContent: TransformContent | undefined,
): TranscriptItem[] => (messages?.length ? transformTimeline(buildTimeline(messages), transformContent) : noItems)

interface SplitTimeline {
  /** Texts that the agent wrote before its first step. */
  preface: TranscriptItem[]
  /** All items from the first to the last step, including texts in between. */
  middle: TranscriptItem[]
  /** Texts that the agent wrote after its last step. They are its reply. */
  final: TranscriptItem[]
}

export function splitTimeline(items: TranscriptItem[]): SplitTimeline {
  const isWork = ({ type }: TranscriptItem) => type !== 'text'
  const first = items.findIndex(isWork)
  if (first < 0) return { preface: noItems, middle: noItems, final: items }
  const end = items.findLastIndex(isWork) + 1
  return { preface: items.slice(0, first), middle: items.slice(first, end), final: items.slice(end) }
}

/**
 * Whether two items have the same content. Each update of a live transcript creates new items, and rows use this
 * comparison to avoid rerendering.
 */
export const isSameItem = (one: TranscriptItem, other: TranscriptItem): boolean =>
  one === other ||
  (one.seq === other.seq &&
    one.type === other.type &&
    one.tool === other.tool &&
    one.content === other.content &&
    one.output === other.output &&
    one.input === other.input)

export const joinContents = (items: readonly TranscriptItem[]): string =>
  items.map(({ content }) => content ?? '').join('')
