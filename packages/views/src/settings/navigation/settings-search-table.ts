import { CHANNEL_INTEGRATIONS } from '@quorvel/core/channels/messaging-channels.ts'
import { INBOX_NOTIFICATION_GROUPS } from '@quorvel/core/inbox/preferences/preference-table.ts'

/** Text keys of the descriptions for search results that lead to a whole page. */
export const PAGE_DESCRIPTIONS: Record<string, string> = {
  tokens: 'tokens.purpose',
  shortcuts: 'shortcuts.description',
  'voice-input': 'voice_input.description',
  labels: 'labels.description',
  properties: 'properties.description',
  'quick-actions': 'quick_actions.description',
  mcp: 'mcp.description',
}

export interface SearchableSetting {
  tab: string
  /** The anchor that the tab has set on the row or section. */
  anchor?: string
  integration?: string
  /** Text keys. Several texts are joined with a middle dot. */
  title: string | readonly string[]
  description?: string | readonly string[]
}

/** Returns a function that creates search entries for a tab. The text keys of the entries are relative to `prefix`. */
const on =
  (tab: string, prefix: string) =>
  (anchor: string, title: string, description?: string): SearchableSetting => ({
    tab,
    anchor,
    title: prefix + title,
    ...(description && { description: prefix + description }),
  })

const account = on('profile', 'account.')
const preference = on('preferences', 'preferences.')
const appearance = on('appearance', 'appearance.')
const notification = on('notifications', 'notifications.')
const voice = on('voice-input', 'voice_input.')
const workspace = on('workspace', 'workspace.')
const members = on('members', 'members.')
const code = on('code', '')

const inContent = (title: string) => ['appearance.content_text.title', `appearance.${title}.title`]

/**
 * All settings that can be found by the search, in the order of the results. Entries without texts are ignored, because their pages don't
 * exist yet.
 */
export const searchableSettings = (areCommentsOn: boolean, hasBrowserPermission: boolean): SearchableSetting[] => [
  account('avatar', 'avatar_label'),
  account('name', 'name_label'),
  account('about', 'profile_description_label', 'profile_description_hint'),
  preference('language', 'language.title'),
  preference('timezone', 'timezone.title', 'timezone.hint'),

  appearance('mode', 'mode.title'),
  appearance('theme', 'theme.title', 'theme.description'),
  appearance('theme-import', 'own.title', 'own.description'),
  appearance('ui-text', 'ui_text.title', 'ui_text.description'),
  {
    ...appearance('ui-cjk-font', '', 'cjk_font.description'),
    title: ['appearance.ui_text.title', 'appearance.cjk_font.title'],
  },
  appearance('font-size', 'font_size.title', 'font_size.description'),
  appearance('content-text', 'content_text.title', 'content_text.description'),
  { ...appearance('content-cjk-font', '', 'cjk_font.description'), title: inContent('cjk_font') },
  appearance('code-font', 'code_font.title', 'code_font.description'),
  { ...appearance('content-size', '', 'content_size.description'), title: inContent('content_size') },
  appearance('content-leading', 'content_leading.title'),
  appearance('density', 'density.title', 'density.description'),
  appearance('reduce-motion', 'reduce_motion.title', 'reduce_motion.description'),
  appearance('high-contrast', 'high_contrast.title', 'high_contrast.description'),

  preference('sticky-comment-bar', 'sticky_comment_bar.title'),
  preference('running-agent-reply', 'running_agent_reply.title', 'running_agent_reply.hint'),
  preference('comment-images', 'comment_images.title', 'comment_images.hint'),
  { tab: 'preferences', anchor: 'chat', title: 'chat.floating_label', description: 'chat.floating_hint' },
  { tab: 'preferences', anchor: 'issue-opening', title: 'issue.opening.click', description: 'issue.opening.hint' },
  {
    tab: 'preferences',
    anchor: 'issue-opening',
    title: 'issue.opening.title',
    description: ['issue.opening.page', 'issue.opening.peek'],
  },
  { ...preference('issue', 'issue_fields_title'), description: 'issue.description' },

  ...INBOX_NOTIFICATION_GROUPS.map((group) =>
    notification(group, `groups.${group}.label`, `groups.${group}.description`),
  ),
  // This row is hidden while comments are muted.
  notification(
    areCommentsOn ? 'squad_handoffs' : 'comments',
    'groups.squad_handoffs.label',
    'groups.squad_handoffs.description',
  ),
  notification('others_issues', 'others_issues.label', 'others_issues.description'),
  notification('auto_archive_completed', 'leaving.auto_label', 'leaving.auto_description'),
  notification('archived', 'leaving.archived_label', 'leaving.archived_description'),
  notification('chat_replies', 'groups.chat_replies.label'),
  notification('system', 'system.label'),
  ...(hasBrowserPermission ? [notification('browser', 'browser.label')] : []),

  voice('voice-enabled', 'enabled.title', 'enabled.hint'),
  voice('voice-model', 'model_title', 'model_hint'),
  voice('voice-shortcut', 'shortcut.title', 'shortcut.hint'),
  voice('voice-activation', 'activation.title'),
  voice('voice-language', 'language.title', 'language.hint'),
  voice('voice-fillers', 'fillers.title', 'fillers.hint'),
  voice('voice-vocabulary', 'vocabulary.title'),
  voice('voice-device', 'device.title'),
  voice('voice-test', 'test.title'),
  voice('voice-history', 'history.title', 'history.description'),

  workspace('name', 'name_label'),
  workspace('description', 'description_label'),
  workspace('context', 'context_label', 'context_hint'),
  workspace('slug', 'slug_label'),
  workspace('issue-prefix', 'issue_prefix_label'),
  { tab: 'workspace', anchor: 'private-projects', title: 'private_projects.title' },
  workspace('leave', 'leave_title'),
  workspace('delete', 'delete_title'),

  members('invitations', 'pending_label'),
  members('links', 'share_links_label'),

  code('code-hosting', 'code.hosting_title'),
  code('github', 'page.tabs.github'),
  code('vcs', 'vcs.section_title'),
  code('repositories', 'repositories.section_title', 'repositories.description'),
  code('pr-linking', 'code.pr_linking_title'),
  code('pr-sidebar', 'github.feature_pr_sidebar_label', 'github.feature_pr_sidebar_description'),
  code('auto-link', 'github.feature_auto_link_label', 'github.feature_auto_link_description'),
  code('co-author', 'github.feature_co_author_label'),
  code('pr-merge-status', 'pr_merge_status.label', 'pr_merge_status.description'),

  ...CHANNEL_INTEGRATIONS.map((integration) => ({
    tab: 'channels',
    integration,
    title: `${integration}.section_title`,
    description: `${integration}.page_description`,
  })),
]
