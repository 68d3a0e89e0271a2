import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { SettingsCard } from '../../settings/blocks/settings-card.tsx'
import { SettingsRow } from '../../settings/blocks/settings-row.tsx'
import { SettingsSection } from '../../settings/blocks/settings-section.tsx'

export interface AgentLifecycle {
  onArchive: () => void
  onRestore: () => void
}

/** The section with the button that archives or restores an agent. */
export function AgentLifecycleSection({ archived, onArchive, onRestore }: AgentLifecycle & { archived: boolean }) {
  const { t } = useT('agents')
  return (
    <SettingsSection title={archived ? t(($) => $.row.archived) : t(($) => $.lifecycle.danger_zone)}>
      <SettingsCard>
        <SettingsRow
          label={archived ? t(($) => $.lifecycle.restore_label) : t(($) => $.detail.more_archive)}
          description={
            archived ? t(($) => $.detail.archived_banner) : t(($) => $.row_actions.archive_dialog_description)
          }
        >
          <Button variant="outline" size="sm" onClick={archived ? onRestore : onArchive}>
            {archived ? t(($) => $.row_actions.restore) : t(($) => $.row_actions.archive)}
          </Button>
        </SettingsRow>
      </SettingsCard>
    </SettingsSection>
  )
}
