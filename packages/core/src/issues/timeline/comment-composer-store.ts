import { createDeviceStore } from '../../platform/device-store.ts'

export type RunningAgentReply = 'steer' | 'after_run'
export type CommentImageLayout = 'thumbnails' | 'full'

interface CommentComposerState {
  /** The place to write stays at the lower edge of the page. */
  sticky: boolean
  /** What a comment does to an agent that works at that moment: it reaches the agent at once, or after the run. */
  runningAgentReply: RunningAgentReply
  /** How comments show their images. */
  imageLayout: CommentImageLayout
  toggleSticky: () => void
  setRunningAgentReply: (reply: RunningAgentReply) => void
  setImageLayout: (layout: CommentImageLayout) => void
}

/** How this person likes to write and read comments. */
export const useCommentComposerStore = createDeviceStore<CommentComposerState>(
  (set) => ({
    sticky: true,
    runningAgentReply: 'steer',
    imageLayout: 'thumbnails',
    toggleSticky: () => set(({ sticky }) => ({ sticky: !sticky })),
    setRunningAgentReply: (runningAgentReply) => set({ runningAgentReply }),
    setImageLayout: (imageLayout) => set({ imageLayout }),
  }),
  { name: 'quorvel_comment_composer' },
)
