/*
 * Arranges the personal preferences in sections and connects each row to the place where its
 * setting lives. The tab passes no values down: every row gets its own through a hook, so rows can
 * be moved or hidden without touching the others. Rows that belong together meet in a shared
 * store, as the comment rows do, and the agent row follows the switch for the floating chat in
 * this way. Guests get a shorter tab, without the rows about agents and chat and without the issue
 * fields.
 */
import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { useCommentComposerStore } from '@quorvel/core/issues/timeline/comment-composer-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { SegmentedToggle } from '@quorvel/ui/components/segmented.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { useLanguageSwitch } from './use-language-switch.ts'
import { useIssueOpeningStore } from '../../issues/peek/issue-opening-store.ts'
import { SettingsCard } from '../blocks/settings-card.tsx'
import { SettingsRow } from '../blocks/settings-row.tsx'
import { SettingsSection } from '../blocks/settings-section.tsx'
import { SettingsSelect } from '../blocks/settings-select.tsx'
import { SettingsTab } from '../blocks/settings-tab.tsx'
import { IssueFieldsMatrix } from './issue-fields-matrix.tsx'
import { QuickChatAgentRow } from './quick-chat-agent-row.tsx'
import { TimezoneRow } from './timezone-row.tsx'

/**
 * Settings tab for personal preferences. Each section shows whether it applies to the account or the device. Changes take effect
 * immediately.
 */
export default function PreferencesTab() {
  const { t } = useT('settings')
  // Guest status is looked up for the current workspace, so the same user can see different rows
  // in another one. The hidden rows are not rendered at all, which means that their hooks do not
  // run either.
  const isGuest = useIsGuest(useWorkspaceId())
  return (
    <SettingsTab title={t(($) => $.page.tabs.preferences)}>
      <SettingsSection anchor="region" title={t(($) => $.preferences.region_title)} scope="account">
        <SettingsCard>
          <LanguageRow />
          <TimezoneRow />
        </SettingsCard>
      </SettingsSection>
      <SettingsSection anchor="comments" title={t(($) => $.preferences.comments_title)} scope="device">
        <SettingsCard>
          <StickyCommentBarRow />
          {!isGuest && <RunningAgentReplyRow />}
          <CommentImageLayoutRow />
          {!isGuest && (
            <>
              <FloatingChatRow />
              <QuickChatAgentRow />
            </>
          )}
        </SettingsCard>
      </SettingsSection>
      {/* This section has no anchor, because its row already has it, and each anchor may exist only once. */}
      <SettingsSection title={t(($) => $.issue.opening.title)} scope="device">
        <SettingsCard>
          <IssueOpeningRow />
        </SettingsCard>
      </SettingsSection>
      {!isGuest && (
        <SettingsSection
          anchor="issue"
          title={t(($) => $.preferences.issue_fields_title)}
          description={t(($) => $.issue.description)}
          scope="device-workspace"
        >
          <IssueFieldsMatrix />
        </SettingsSection>
      )}
    </SettingsTab>
  )
}

function LanguageRow() {
  const { t } = useT('settings')
  // The hook supplies the list of languages, the current one and the function that changes it. The
  // row only connects them to the select.
  const { options, currentLocale, changeLanguage } = useLanguageSwitch()
  const label = t(($) => $.preferences.language.title)
  return (
    <SettingsRow anchor="language" label={label} size="select">
      <SettingsSelect label={label} items={options} value={currentLocale} onChange={changeLanguage} />
    </SettingsRow>
  )
}

function StickyCommentBarRow() {
  const { t } = useT('settings')
  // The store offers a toggle here, not a setter. The switch's new value is therefore dropped, and
  // the store flips its own, which is also the one shown.
  const { sticky, toggleSticky } = useCommentComposerStore()
  const label = t(($) => $.preferences.sticky_comment_bar.title)
  return (
    <SettingsRow anchor="sticky-comment-bar" label={label}>
      <Switch aria-label={label} checked={sticky} onCheckedChange={() => toggleSticky()} />
    </SettingsRow>
  )
}

function RunningAgentReplyRow() {
  const { t } = useT('settings')
  // Read from the same store as the sticky bar and the image layout. None of these three rows uses
  // a selector, so a change in one renders the others again too, which is harmless at this size.
  const { runningAgentReply, setRunningAgentReply } = useCommentComposerStore()
  // Names both the row and the select inside it. The other rows do the same with their labels,
  // because the control needs an accessible name of its own.
  const label = t(($) => $.preferences.running_agent_reply.title)
  return (
    <SettingsRow
      anchor="running-agent-reply"
      label={label}
      description={t(($) => $.preferences.running_agent_reply.hint)}
      size="select"
    >
      <SettingsSelect
        label={label}
        items={[
          { value: 'steer', label: t(($) => $.preferences.running_agent_reply.steer) },
          { value: 'after_run', label: t(($) => $.preferences.running_agent_reply.after_run) },
        ]}
        value={runningAgentReply}
        onChange={setRunningAgentReply}
      />
    </SettingsRow>
  )
}

/**
 * Offers its two layouts side by side in a segmented toggle, which takes pairs of value and text,
 * unlike the objects with `value` and `label` that the selects use.
 */
function CommentImageLayoutRow() {
  const { t } = useT('settings')
  const { imageLayout, setImageLayout } = useCommentComposerStore()
  const label = t(($) => $.preferences.comment_images.title)
  return (
    <SettingsRow
      anchor="comment-images"
      label={label}
      description={t(($) => $.preferences.comment_images.hint)}
      size="select"
    >
      <SegmentedToggle
        label={label}
        options={[
          ['thumbnails', t(($) => $.preferences.comment_images.thumbnails)],
          ['full', t(($) => $.preferences.comment_images.full)],
        ]}
        value={imageLayout}
        onChange={setImageLayout}
      />
    </SettingsRow>
  )
}

function FloatingChatRow() {
  const { t } = useT('settings')
  // Selects single values from the chat store, so that the row does not render again for unrelated
  // changes there, such as another agent for new chats. The agent row reads this same flag and is
  // disabled while it is off.
  const isEnabled = useChatStore((state) => state.floatingChatEnabled)
  const setEnabled = useChatStore((state) => state.setFloatingChatEnabled)
  const label = t(($) => $.chat.floating_label)
  return (
    <SettingsRow anchor="chat" label={label} description={t(($) => $.chat.floating_hint)}>
      <Switch aria-label={label} checked={isEnabled} onCheckedChange={setEnabled} />
    </SettingsRow>
  )
}

function IssueOpeningRow() {
  const { t } = useT('settings')
  // The values `page` and `peek` are what the store keeps. The texts beside them are only for
  // display, so they can change without affecting a saved choice.
  const { openMode, setOpenMode } = useIssueOpeningStore()
  const label = t(($) => $.issue.opening.click)
  return (
    <SettingsRow anchor="issue-opening" label={label} description={t(($) => $.issue.opening.hint)} size="select-wide">
      <SegmentedToggle
        label={label}
        options={[
          ['page', t(($) => $.issue.opening.page)],
          ['peek', t(($) => $.issue.opening.peek)],
        ]}
        value={openMode}
        onChange={setOpenMode}
      />
    </SettingsRow>
  )
}
