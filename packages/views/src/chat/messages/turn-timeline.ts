import type { TaskMessage } from '@quorvel/core/types/task.ts'
import { buildTimeline, type TranscriptItem } from '../../runs/transcript/build-timeline.ts'

export type TransformContent = (text: string) => string

const noItems: TranscriptItem[] = []

/** The items keep their order. Only what an agent wrote as prose is rewritten. */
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
  /** What was written before the work began. */
  preface: TranscriptItem[]
  /** The work, from the first step to the last, with what was written in between. */
  middle: TranscriptItem[]
  /** What was written after the last step: the answer. */
  final: TranscriptItem[]
}

export function splitTimeline(items: TranscriptItem[]): SplitTimeline {
  const isWork = ({ type }: TranscriptItem) => type !== 'text'
  const first = items.findIndex(isWork)
  if (first < 0) return { preface: noItems, middle: noItems, final: items }
  const end = items.findLastIndex(isWork) + 1
  return { preface: items.slice(0, first), middle: items.slice(first, end), final: items.slice(end) }
}

/** Items are built anew for every batch of a live transcript. Rows that compare them like this don't render again. */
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
