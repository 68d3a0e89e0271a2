/*
 * Renders the settings card for pull request linking: three switches that share one row builder,
 * followed by the select for the merge status. The switch positions are derived from the
 * workspace, and a toggle is handed to the `write` function of the caller's setting switch, so
 * nothing is stored here. While GitHub is paused the three switches keep showing their values but
 * can't be changed.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { deriveGitHubSettings } from '@quorvel/core/source-control/source-control-settings.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import type { ReactNode } from 'react'
import { SettingsCard } from '../settings/blocks/settings-card.tsx'
import { SettingsRow } from '../settings/blocks/settings-row.tsx'
import { SettingsSection } from '../settings/blocks/settings-section.tsx'
import { PRMergeStatusRow } from './pr-merge-status-row.tsx'
import type { SettingSwitch, SourceControlSwitch } from './use-setting-switch.ts'

/** The trailer that is added to agents' commits. Its address receives no mail. */
const COMMIT_TRAILER = 'Co-authored-by: quorvel-agent <agent@noreply.quorvel.invalid>'

/**
 * Two separate permissions: `canManageGitHub` unlocks the three switches, and `canManage` unlocks
 * the merge status select.
 */
interface PullRequestLinkingSectionProps {
  workspace: Workspace
  settingSwitch: SettingSwitch
  canManageGitHub: boolean
  canManage: boolean
}

/** Settings for linking pull requests to issues, and for what merging does. */
export function PullRequestLinkingSection({
  workspace,
  settingSwitch: { saving, write },
  canManageGitHub,
  canManage,
}: PullRequestLinkingSectionProps) {
  const { t } = useT('settings')
  const { enabled, prSidebar, autoLinkPRs, coAuthor } = deriveGitHubSettings(workspace)
  // Builds a switch row for one setting. Since `saving` holds a setting's name, only the switch
  // being saved is locked by it, whereas a missing permission or a paused GitHub locks all three.
  const row = (anchor: string, name: SourceControlSwitch, isOn: boolean, label: string, description: ReactNode) => (
    <SettingsRow anchor={anchor} label={label} description={description}>
      <Switch
        aria-label={label}
        checked={isOn}
        disabled={!canManageGitHub || !enabled || saving === name}
        onCheckedChange={(next) => write(name, next)}
      />
    </SettingsRow>
  )
  // A sample issue key for the auto-link description. The prefix `ABC` gives `ABC-123`, and a
  // workspace without a prefix gets `QRV-123`.
  const example = `${workspace.issue_prefix || 'QRV'}-123`
  return (
    <SettingsSection anchor="pr-linking" title={t(($) => $.code.pr_linking_title)}>
      <SettingsCard>
        {row(
          'pr-sidebar',
          'github_pr_sidebar_enabled',
          prSidebar,
          t(($) => $.github.feature_pr_sidebar_label),
          t(($) => $.github.feature_pr_sidebar_description),
        )}
        {row(
          'auto-link',
          'github_auto_link_prs_enabled',
          autoLinkPRs,
          t(($) => $.github.feature_auto_link_label),
          t(($) => $.github.feature_auto_link_description, { example }),
        )}
        {row(
          'co-author',
          'co_authored_by_enabled',
          coAuthor,
          t(($) => $.github.feature_co_author_label),
          <>
            {t(($) => $.github.feature_co_author_description_prefix)}{' '}
            <code className="font-mono wrap-anywhere">{COMMIT_TRAILER}</code>
            {t(($) => $.github.feature_co_author_description_suffix)}
          </>,
        )}
        <PRMergeStatusRow canManage={canManage} />
      </SettingsCard>
    </SettingsSection>
  )
}
