/*
 * Finds the icon for a path in two steps: the path is parsed into a tab subject, whose
 * presentation names an icon, and the table turns that name into a Lucide component.
 */
import { splitTabUrl } from '@quorvel/core/paths/tab-url.ts'
import { parseTabSubject } from '@quorvel/core/paths/tab-subject.ts'
import { resolveTabPresentation, type TabIcon } from '@quorvel/core/paths/tab-presentation.ts'
import {
  BookOpen,
  BookOpenText,
  Bot,
  ChartColumn,
  CircleUserRound,
  ClockArrowUp,
  FileArchive,
  FileCode,
  FileImage,
  FileMusic,
  FileQuestionMark,
  FileSpreadsheet,
  FileText,
  FileVideo,
  FolderKanban,
  Inbox,
  LayoutList,
  Layers,
  MessageCircle,
  Monitor,
  Paperclip,
  Plug,
  Server,
  Settings,
  UsersRound,
  type LucideIcon,
} from 'lucide-react'

/** The icon components for routes. Keys name the meaning, not the shape. */
export const ROUTE_ICON_COMPONENTS: Record<TabIcon, LucideIcon> = {
  CircleDot: Layers,
  CircleUser: CircleUserRound,
  Layers: LayoutList,
  FolderKanban,
  Zap: ClockArrowUp,
  Bot,
  Users: UsersRound,
  ChartColumn,
  Monitor,
  FileText,
  BookOpen,
  BookOpenText,
  Plug,
  Inbox,
  MessageSquare: MessageCircle,
  Settings,
  Server,
  Paperclip,
  FileImage,
  FileVideo,
  FileMusic,
  FileArchive,
  FileSpreadsheet,
  FileCode,
  FileQuestionMark,
}

/** The icon of the page that a path leads to. */
export function routeIconForPath(path: string): LucideIcon {
  // Only the pathname is passed on, so whatever else `splitTabUrl` separates from it has no effect
  // on the icon.
  const { visual } = resolveTabPresentation(parseTabSubject(splitTabUrl(path).pathname))
  // A presentation of another kind has no icon name to look up, so the file with the question mark
  // stands in.
  return ROUTE_ICON_COMPONENTS[visual.kind === 'icon' ? visual.icon : 'FileQuestionMark']
}
