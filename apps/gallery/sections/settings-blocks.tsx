/*
 * Shows the building blocks of the settings pages in two parts: a workspace tab with rows, a
 * section, view tabs and save states, and below it a nested page frame with a tab of its own. Page
 * titles and save labels come from the settings translations, the other labels from the gallery
 * words. The chosen view is the one piece of state held here; the input and the switches start
 * from defaults and look after themselves.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { CharCounter } from '@quorvel/views/agents/components/char-counter.tsx'
import type { AutoSaveStatus } from '@quorvel/views/settings/auto-save/auto-saver.ts'
import { SettingsCard } from '@quorvel/views/settings/blocks/settings-card.tsx'
import { SettingsReadOnlyNotice } from '@quorvel/views/settings/blocks/settings-read-only-notice.tsx'
import { SettingsRow } from '@quorvel/views/settings/blocks/settings-row.tsx'
import { SettingsSaveState } from '@quorvel/views/settings/blocks/settings-save-state.tsx'
import { SettingsSection } from '@quorvel/views/settings/blocks/settings-section.tsx'
import { SettingsTab } from '@quorvel/views/settings/blocks/settings-tab.tsx'
import { SettingsViewTabs } from '@quorvel/views/settings/blocks/settings-view-tabs.tsx'
import { SettingsPageFrame } from '@quorvel/views/settings/navigation/settings-page-frame.tsx'
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { GalleryWorkspace } from '../gallery-workspace.tsx'
import { useWords } from '../settings.ts'

/**
 * Listing the statuses lets them be seen side by side, without running a real save. The status is
 * also the React key, so each should appear once.
 */
const statuses: AutoSaveStatus[] = ['saving', 'saved', 'error']

/**
 * Each save state receives all three labels and is given the status that tells it which applies,
 * so the loop needs no case distinction. The character counters get lengths of 228, 229 and 256
 * against a maximum of 255: 27 below, 26 below and one above the limit.
 */
export function SettingsBlocks() {
  const words = useWords()
  const { t } = useT('settings')
  // The type argument keeps the state to the two values used by the tab items. Without it,
  // TypeScript would infer string from the initial value. A further tab needs its value added both
  // here and in the items list.
  const [view, setView] = useState<'list' | 'board'>('list')
  // The view tabs are controlled: a choice goes through onChange into the state and returns as
  // value. Switching changes the selected tab and nothing else in this section, because no other
  // element reads the view. The counts 12 and 0 are sample literals that let a filled and an empty
  // view be compared.
  return (
    <GalleryWorkspace>
      <div className="-m-7">
        <SettingsTab
          title={t(($) => $.page.tabs.workspace)}
          description={words.autopilotText}
          scope="workspace"
          actions={
            <Button size="sm">
              <Plus />
              {words.invite}
            </Button>
          }
        >
          <SettingsReadOnlyNotice wsId="" />
          <SettingsCard>
            <SettingsRow label={words.projectName} size="text">
              <Input aria-label={words.projectName} defaultValue="Larkfield" />
            </SettingsRow>
            <SettingsRow label={words.notify} description={words.sameMoment}>
              <Switch aria-label={words.notify} defaultChecked />
            </SettingsRow>
          </SettingsCard>
          <SettingsSection
            title={words.dueDate}
            description={words.filtersOn}
            scope="device"
            action={
              <Button variant="ghost" size="sm">
                {words.more}
              </Button>
            }
          >
            <SettingsCard>
              <SettingsRow label={words.handTitle} description={words.handText} align="start">
                <Switch aria-label={words.handTitle} />
              </SettingsRow>
            </SettingsCard>
          </SettingsSection>
          <div className="mt-7 flex flex-wrap items-center gap-5">
            <SettingsViewTabs
              label={words.table}
              items={[
                { value: 'list', label: words.list, count: 12 },
                { value: 'board', label: words.board, count: 0 },
              ]}
              value={view}
              onChange={setView}
            />
            {statuses.map((status) => (
              <SettingsSaveState
                key={status}
                status={status}
                savingLabel={t(($) => $.auto_save.saving)}
                savedLabel={t(($) => $.auto_save.saved)}
                errorLabel={t(($) => $.auto_save.failed)}
              />
            ))}
            {[228, 229, 256].map((length) => (
              <CharCounter key={length} length={length} max={255} />
            ))}
          </div>
        </SettingsTab>
        <SettingsPageFrame title={t(($) => $.page.tabs.labels)} href="/larkfield/settings?tab=labels">
          <SettingsTab title={words.status} breadcrumb={words.list} scope="workspace-only">
            <SettingsCard>
              <SettingsRow label={words.choose}>{words.none}</SettingsRow>
            </SettingsCard>
          </SettingsTab>
        </SettingsPageFrame>
      </div>
    </GalleryWorkspace>
  )
}
