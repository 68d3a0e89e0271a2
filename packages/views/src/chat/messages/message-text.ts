import type { ChatMessage } from '@quorvel/core/types/chat.ts'
import type { TranscriptItem } from '../../runs/transcript/build-timeline.ts'
import { splitTimeline, type TransformContent } from './turn-timeline.ts'

/** Returns the text of a stored reply. It is empty for older replies, whose text is only in the transcript. */
export const canonicalAnswerText = ({ content }: ChatMessage, transformContent?: TransformContent): string =>
  transformContent ? transformContent(content) : content

/** Returns the text that is copied from a reply. For older replies it is taken from the transcript. */
export function extractCopyText(
  message: ChatMessage,
  timeline: TranscriptItem[],
  transformContent?: TransformContent,
): string {
  const answer = canonicalAnswerText(message, transformContent)
  if (answer.trim() !== '') return answer
  const { preface, final } = splitTimeline(timeline)
  return [...preface, ...final].flatMap(({ content }) => content || []).join('\n\n')
}
