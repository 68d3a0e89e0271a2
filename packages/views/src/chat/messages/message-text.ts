import type { ChatMessage } from '@quorvel/core/types/chat.ts'
import type { TranscriptItem } from '../../runs/transcript/build-timeline.ts'
import { splitTimeline, type TransformContent } from './turn-timeline.ts'

/** Returns the text of a stored reply. It is empty for older replies, whose text is only in the transcript. */
export const canonicalAnswerText = ({ content }: ChatMessage, transformContent?: TransformContent): string =>
  transformContent ? transformContent(content) : content

/** Whether a reply has text that can be copied. Older replies have it only in their transcript. */
export function hasReplyText(
  message: ChatMessage,
  timeline: TranscriptItem[],
  transformContent?: TransformContent,
): boolean {
  if (canonicalAnswerText(message, transformContent).trim() !== '') return true
  const { preface, final } = splitTimeline(timeline)
  return [...preface, ...final].some(({ content }) => content?.trim())
}
