import { createDeviceStore } from '../../platform/device-store.ts'

interface CommentComposerState {
  /** The place to write stays at the lower edge of the page. */
  sticky: boolean
  /** What a comment does to an agent that works at that moment: it reaches the agent at once, or after the run. */
  runningAgentReply: 'steer' | 'after_run'
}

/** How this person likes to write comments. */
export const useCommentComposerStore = createDeviceStore<CommentComposerState>(
  () => ({ sticky: true, runningAgentReply: 'steer' }),
  { name: 'quorvel_comment_composer' },
)
