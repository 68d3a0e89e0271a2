import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import {
  Bell,
  Blocks,
  Building2,
  CircleUser,
  GitPullRequest,
  Keyboard,
  KeyRound,
  ListPlus,
  MessagesSquare,
  Mic,
  Palette,
  SlidersHorizontal,
  Tag,
  Users,
  Workflow,
  Wrench,
  Zap,
  type LucideIcon,
} from 'lucide-react'
import type { ComponentType } from 'react'

export interface SettingsTabEntry {
  /** The value of the URL parameter `tab`. */
  value: string
  icon: LucideIcon
  Tab: ComponentType
}

const tab = (value: string, icon: LucideIcon, load: () => Promise<{ default: ComponentType }>): SettingsTabEntry => ({
  value,
  icon,
  Tab: lazyComponent(load),
})

/** The settings tabs, in display order. The label of each tab is the text `page.tabs.<value>`. */
export const accountTabs = [
  tab('profile', CircleUser, () => import('./account/account-tab.tsx')),
  tab('preferences', SlidersHorizontal, () => import('./preferences/preferences-tab.tsx')),
  tab('appearance', Palette, () => import('./tabs/appearance.tsx')),
  tab('notifications', Bell, () => import('./notifications/notifications-tab.tsx')),
  tab('shortcuts', Keyboard, () => import('./shortcuts/shortcuts-tab.tsx')),
  tab('voice-input', Mic, () => import('./voice-input/voice-input-tab.tsx')),
  tab('tokens', KeyRound, () => import('./tokens/tokens-tab.tsx')),
]

export const workspaceTabs = [
  tab('workspace', Building2, () => import('./workspace/workspace-tab.tsx')),
  tab('members', Users, () => import('./members/members-tab.tsx')),
  tab('labels', Tag, () => import('./tabs/labels.tsx')),
  tab('properties', ListPlus, () => import('./tabs/properties.tsx')),
  tab('quick-actions', Zap, () => import('./tabs/quick-actions.tsx')),
  tab('workflows', Workflow, () => import('./tabs/workflows.tsx')),
  tab('code', GitPullRequest, () => import('./tabs/code.tsx')),
  tab('channels', MessagesSquare, () => import('./tabs/channels.tsx')),
  tab('mcp', Wrench, () => import('./tabs/mcp.tsx')),
  tab('plugins', Blocks, () => import('./tabs/plugins.tsx')),
]
