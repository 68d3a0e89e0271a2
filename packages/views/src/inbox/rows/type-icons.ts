import type { InboxTypeGroup } from '@quorvel/core/inbox/filters/notification-types.ts'
import { AtSign, Bell, CircleDot, Eye, MessageSquare, Play, UserRoundPlus, type LucideIcon } from 'lucide-react'

export const INBOX_TYPE_ICONS: Record<InboxTypeGroup, LucideIcon> = {
  mention: AtSign,
  comment: MessageSquare,
  assign: UserRoundPlus,
  review: Eye,
  change: CircleDot,
  run: Play,
  system: Bell,
}
