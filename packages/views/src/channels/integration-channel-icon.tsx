import type { ChannelKey } from '@quorvel/core/channels/messaging-channels.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { ReactNode } from 'react'

/** The logos' SVG paths. They have a view box of 24 × 24 and use the text colour. */
const marks: Record<ChannelKey, ReactNode> = {
  lark: (
    <path d="M3 8.5c3.6 4.6 8 7.3 12.6 7.6 2.2.1 4.1-.8 5.4-2.6-1.4 4.3-4.9 6.9-9 6.9-3.6 0-6.8-1.9-9-5.2zM7 4h7.5c1.4 1.6 2.3 3.4 2.7 5.4-1.7.4-3.1 1.2-4.4 2.5C11.4 8.9 9.5 6.3 7 4z" />
  ),
  slack: (
    <path d="M8.5 3a2 2 0 0 1 2 2v4.5h-2a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2zM21 8.5a2 2 0 0 1-2 2h-4.5v-2a2 2 0 0 1 2-2H19a2 2 0 0 1 2 2zM15.5 21a2 2 0 0 1-2-2v-4.5h2a2 2 0 0 1 2 2V19a2 2 0 0 1-2 2zM3 15.5a2 2 0 0 1 2-2h4.5v2a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2z" />
  ),
  dingtalk: (
    <path d="M4 3.5c4.7 2.7 9.6 4.1 16 4.7-.6 3.2-2.1 5.8-4.4 8h2.6L8.6 21.5l2.3-5.2H8.5l1.2-2.3C6.6 12.4 4.6 9 4 3.5z" />
  ),
  wecom: (
    <path d="M11 4c4.7 0 8.3 3 8.3 6.9 0 .7-.1 1.4-.3 2-.9-.6-2-.8-3.1-.5-2.1.5-3.4 2.4-3.2 4.5.1.3.1.6.2.8-.6.1-1.3.1-1.9.1-.9 0-1.8-.1-2.6-.3L5 19l.8-2.7C3.9 15 2.7 13 2.7 10.9 2.7 7 6.3 4 11 4zm5.8 10.3a3 3 0 1 1 0 6 3 3 0 0 1 0-6z" />
  ),
  telegram: <path d="M21 4 2.5 11.2l5.3 2 2.1 6.6 3-3.3 4.9 3.7L21 4zM9 12.8l8-5.1-6.3 6.1-.4 2.7L9 12.8z" />,
  weixin: (
    <path d="M9 4c3.9 0 7 2.4 7.3 5.6-4 .1-7.2 2.7-7.2 6l.1.9c-.8 0-1.6-.1-2.4-.3L4.2 17.6l.6-2.4C3 14.1 2 12.3 2 10.4 2 6.9 5.1 4 9 4zm7.3 7c3.2 0 5.7 2.1 5.7 4.7 0 1.4-.8 2.7-2 3.6l.4 1.7-1.9-1c-.7.2-1.4.3-2.2.3-3.2 0-5.7-2.1-5.7-4.6 0-2.6 2.5-4.7 5.7-4.7z" />
  ),
}

/** A chat platform's logo. */
export const IntegrationChannelIcon = ({ channel }: { channel: ChannelKey }) => (
  <span
    aria-hidden
    className="grid size-7 flex-none place-items-center rounded-sm border border-surface-border bg-surface text-foreground"
  >
    <svg viewBox="0 0 24 24" className={cn('fill-current', channel === 'dingtalk' ? 'size-4.5' : 'size-4')}>
      {marks[channel]}
    </svg>
  </span>
)
