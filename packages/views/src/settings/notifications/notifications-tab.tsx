/*
 * Loads the user's notification preferences for the workspace and draws them as switches and
 * selects in three sections. The rows keep no state: each gets the preference map and a save
 * function, and hands back a new map when the user changes something. Two save functions exist,
 * because the first choice about automatic archiving may also have to answer an open question.
 * Both run through the same reporting helper, with the same message for a failure. Rows that
 * depend on another setting are hidden while that one is muted.
 */
import {
  useResolveAutoArchivePrompt,
  useUpdateNotificationPreferences,
} from '@quorvel/core/inbox/preferences/preference-mutations.ts'
import {
  INBOX_CATEGORIES,
  isMuted,
  notificationPreferenceValue,
  type PreferenceMap,
} from '@quorvel/core/inbox/preferences/preference-table.ts'
import { notificationPreferenceOptions } from '@quorvel/core/inbox/system-notifications.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { omit } from '@quorvel/core/lib/omit.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths, useWorkspaceSlug } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { buttonVariants } from '@quorvel/ui/components/button.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { useQuery } from '@tanstack/react-query'
import { Fragment } from 'react'
import { AppLink } from '../../navigation/app-link.tsx'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { SettingsCard } from '../blocks/settings-card.tsx'
import { SettingsLoadFailure } from '../blocks/settings-load-failure.tsx'
import { SettingsRow } from '../blocks/settings-row.tsx'
import { SettingsSection } from '../blocks/settings-section.tsx'
import { SettingsSelect } from '../blocks/settings-select.tsx'
import { SettingsTab } from '../blocks/settings-tab.tsx'
import { AutoArchiveRows } from './auto-archive-rows.tsx'
import { BrowserNotificationSetting } from './browser-notification-setting.tsx'

/**
 * What a row needs to show a preference and change it. The rows pass these props on unchanged down
 * to the switch.
 */
interface PreferenceProps {
  preferences: PreferenceMap
  /**
   * Takes the complete map, not just the change. A row must carry over the other entries, and it
   * resets a preference by leaving its key out.
   */
  save: (preferences: PreferenceMap) => void
}

/** Selects which notifications the user gets in this workspace, and when they are archived. */
export default function NotificationsTab() {
  const { t } = useT('settings')
  const report = useReportedChange()
  const slug = useWorkspaceSlug() ?? ''
  // A failed refetch keeps the data that was read before, and the tab goes on showing it. Only an
  // error without any data leads to the failure view, whose retry button runs this query again.
  const { data, error, refetch } = useQuery(notificationPreferenceOptions(useWorkspaceId(), slug))
  // With `mutateAsync`, each call has its own promise, so overlapping changes can be reported
  // separately. Callbacks given to `mutate` would run only for the latest call, and an earlier
  // refusal would go unnoticed.
  const { mutateAsync: update } = useUpdateNotificationPreferences()
  const { mutateAsync: answerPrompt } = useResolveAutoArchivePrompt()
  const preferences = data?.preferences ?? {}
  const save = (next: PreferenceMap) =>
    void report(
      () => update(next),
      t(($) => $.notifications.toast_failed),
    )
  // Gets only the entries for automatic archiving. While the question is open, they are sent alone
  // as its answer. Otherwise they are laid over the current map, because `update` expects all
  // preferences: `{ comments: 'muted' }` with `{ auto_archive_reacted: 'on' }` gives a map with
  // both.
  const saveAutoArchive = (entries: PreferenceMap) =>
    void report(
      () => (data?.auto_archive_prompt ? answerPrompt(entries) : update({ ...preferences, ...entries })),
      t(($) => $.notifications.toast_failed),
    )

  const title = t(($) => $.page.tabs.notifications)
  // Don't show the defaults after an error, because they would look like the user's settings.
  if (!data && error)
    return (
      <SettingsTab title={title} scope="workspace-only">
        <SettingsLoadFailure text={t(($) => $.notifications.load_failed)} onRetry={() => void refetch()} />
      </SettingsTab>
    )
  // In each category, the rows follow the order of its groups, except for two that are placed by
  // hand: the select for other people's issues opens the `issues` category, and squad handoffs
  // come directly below comments. Muting comments hides the handoffs row but leaves its stored
  // value alone, so the row returns with its former state.
  return (
    <SettingsTab title={title} scope="workspace-only">
      <SettingsSection
        anchor="inbox"
        title={t(($) => $.notifications.title)}
        description={t(($) => $.notifications.description)}
      >
        <SettingsCard>
          {INBOX_CATEGORIES.map(({ key, groups }) => (
            <Fragment key={key}>
              <h4 className="border-b-0! px-4 pt-3 text-caption font-medium text-muted-foreground">
                {t(($) => $.notifications.categories[key])}
              </h4>
              {key === 'issues' && <OthersIssuesRow preferences={preferences} save={save} />}
              {groups.map((group) => (
                <Fragment key={group}>
                  <GroupRow group={group} preferences={preferences} save={save} />
                  {group === 'comments' && !isMuted(preferences, 'comments') && (
                    <GroupRow group="squad_handoffs" isNested preferences={preferences} save={save} />
                  )}
                </Fragment>
              ))}
            </Fragment>
          ))}
        </SettingsCard>
      </SettingsSection>
      <SettingsSection
        anchor="leaving_inbox"
        title={t(($) => $.notifications.leaving.title)}
        description={t(($) => $.notifications.leaving.description)}
      >
        <SettingsCard>
          <SettingsRow
            label={t(($) => $.notifications.leaving.manual_label)}
            description={t(($) => $.notifications.leaving.manual_description)}
          >
            <span className="text-muted-foreground">{t(($) => $.notifications.leaving.manual_value)}</span>
          </SettingsRow>
          <AutoArchiveRows preferences={preferences} save={saveAutoArchive} />
          <ArchivedRow />
        </SettingsCard>
      </SettingsSection>
      <SystemSection preferences={preferences} save={save} />
    </SettingsTab>
  )
}

/**
 * A select instead of a switch, since this preference chooses between two amounts of notifications
 * and not between on and off.
 */
function OthersIssuesRow({ preferences, save }: PreferenceProps) {
  const { t } = useT('settings')
  const label = t(($) => $.notifications.others_issues.label)
  return (
    <SettingsRow
      anchor="others_issues"
      label={label}
      description={t(($) => $.notifications.others_issues.description)}
      size="select"
    >
      <SettingsSelect
        label={label}
        items={[
          { value: 'key_updates', label: t(($) => $.notifications.others_issues.key_updates) },
          { value: 'all', label: t(($) => $.notifications.others_issues.all) },
        ]}
        value={notificationPreferenceValue(preferences, 'others_issues')}
        onChange={(value) => {
          // `key_updates` is stored as the absence of the key, so the key is always removed first
          // and put back only for `all`. From `{ comments: 'muted', others_issues: 'all' }`,
          // choosing `key_updates` saves `{ comments: 'muted' }`.
          const others = omit(preferences, ['others_issues'])
          save(value === 'all' ? { ...others, others_issues: 'all' } : others)
        }}
      />
    </SettingsRow>
  )
}

interface GroupRowProps extends PreferenceProps {
  /**
   * Serves as the preference key, as the row's anchor and as the key of its texts, so a new group
   * needs an entry in the translations as well.
   */
  group: string
  /** Indents the row, because it depends on the one above. */
  isNested?: boolean
}

function GroupRow({ group, isNested = false, preferences, save }: GroupRowProps) {
  const { t } = useT('settings')
  const label = t(($) => $.notifications.groups[group].label)
  return (
    <div className={isNested ? 'pl-6' : undefined}>
      <SettingsRow anchor={group} label={label} description={t(($) => $.notifications.groups[group].description)}>
        <PreferenceSwitch label={label} name={group} preferences={preferences} save={save} />
      </SettingsRow>
    </div>
  )
}

interface PreferenceSwitchProps extends PreferenceProps {
  label: string
  /**
   * The preference key that the switch reads and writes.
   */
  name: string
}

/**
 * Counts anything that is not muted as on, so a preference without an entry can show as switched
 * on. A click writes `all` or `muted` explicitly and never removes the key: switching `mentions`
 * off in `{ comments: 'muted' }` saves `{ comments: 'muted', mentions: 'muted' }`.
 */
const PreferenceSwitch = ({ label, name, preferences, save }: PreferenceSwitchProps) => (
  <Switch
    aria-label={label}
    checked={!isMuted(preferences, name)}
    onCheckedChange={(isOn) => save({ ...preferences, [name]: isOn ? 'all' : 'muted' })}
  />
)

/**
 * Holds a link and no setting. It opens the inbox with the archived view selected through the
 * query string, and is styled as a button.
 */
function ArchivedRow() {
  const { t } = useT('settings')
  const paths = useWorkspacePaths()
  return (
    <SettingsRow
      anchor="archived"
      label={t(($) => $.notifications.leaving.archived_label)}
      description={t(($) => $.notifications.leaving.archived_description)}
    >
      <AppLink
        href={`${paths.inbox()}?view=archived`}
        className={cn(buttonVariants({ variant: 'outline', size: 'sm' }))}
      >
        {t(($) => $.notifications.leaving.archived_action)}
      </AppLink>
    </SettingsRow>
  )
}

function SystemSection({ preferences, save }: PreferenceProps) {
  const { t } = useT('settings')
  // Decides whether the nested row for chat replies exists. Switching system notifications off
  // writes only their own key, so the choice for chat replies survives and is shown again later.
  const isOn = !isMuted(preferences, 'system_notifications')
  const system = t(($) => $.notifications.system.label)
  const replies = t(($) => $.notifications.groups.chat_replies.label)
  return (
    // While the row for chat replies is hidden, its anchor is on this section, so that search results still lead here.
    <SettingsSection title={t(($) => $.notifications.system.title)} anchor={isOn ? undefined : 'chat_replies'}>
      <SettingsCard>
        <SettingsRow anchor="system" label={system}>
          <PreferenceSwitch label={system} name="system_notifications" preferences={preferences} save={save} />
        </SettingsRow>
        {isOn && (
          <div className="pl-6">
            <SettingsRow anchor="chat_replies" label={replies}>
              <PreferenceSwitch label={replies} name="chat_replies" preferences={preferences} save={save} />
            </SettingsRow>
          </div>
        )}
      </SettingsCard>
      <BrowserNotificationSetting />
    </SettingsSection>
  )
}
