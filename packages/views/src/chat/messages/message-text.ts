import type { ChatMessage } from '@quorvel/core/types/chat.ts'
import type { TranscriptItem } from '../../runs/transcript/build-timeline.ts'
import { splitTimeline, type TransformContent } from './turn-timeline.ts'

/** The answer of a stored message. Blank when it was stored without one. */
export const canonicalAnswerText = ({ content }: ChatMessage, transformContent?: TransformContent): string =>
  transformContent ? transformContent(content) : content

/** What is copied from a reply. Older messages have their text only in the transcript. */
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
