import { createDeviceStore } from '../../platform/device-store.ts'

export type RunningAgentReply = 'steer' | 'after_run'
export type CommentImageLayout = 'thumbnails' | 'full'

interface CommentComposerState {
  /** Keeps the comment box at the bottom of the page. */
  sticky: boolean
  /** Whether comments go to a running agent immediately or after its run. */
  runningAgentReply: RunningAgentReply
  imageLayout: CommentImageLayout
  toggleSticky: () => void
  setRunningAgentReply: (reply: RunningAgentReply) => void
  setImageLayout: (layout: CommentImageLayout) => void
}

/** Preferences for writing and reading comments, kept on this device. */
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
