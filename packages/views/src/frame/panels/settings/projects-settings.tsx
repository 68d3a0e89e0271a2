/*
 * Renders the fields for the projects in the work panel and for the issues under them. The default
 * component reads both groups of preferences and hands each child its own group, with an `update`
 * that wraps the child's patch under the right key. The children keep no copy of the settings: a
 * change goes out through `update` and comes back as new props. Status chips rebuild their whole
 * list on each click, while the other fields send a single value.
 */
import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { SORT_FIELDS } from '@quorvel/core/issues/stores/view-state.ts'
import {
  useSidebarProjectPrefs,
  useUpdateSidebarProjectPrefs,
} from '@quorvel/core/issues/surface/sidebar/project-prefs.ts'
import {
  shownSidebarStatuses,
  type SidebarIssueSettings,
  type SidebarProjectSettings,
} from '@quorvel/core/issues/surface/sidebar/settings.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { PROJECT_STATUS_ORDER } from '@quorvel/core/projects/project-vocabulary.ts'
import { DisplayChip } from '../../../issues/display/display-chip.tsx'
import { SortDirectionButton } from '../../../issues/display/sort-direction-button.tsx'
import { sortDirectionLabelKey } from '../../../issues/display/sort-direction-label.ts'
import { WorkspaceStatusIcon } from '../../../issues/glyphs/workspace-status-icon.tsx'
import { SORT_LABEL_KEY } from '../../../issues/grouping/sort-labels.ts'
import {
  SettingsChips,
  SettingsField,
  SettingsGroup,
  SortSelect,
  SwitchField,
} from '../../../layout/list-column/settings/settings-fields.tsx'
import { PROJECT_STATUS_CONFIG, useProjectStatusLabels } from '../../../projects/components/project-status-config.ts'

/**
 * Must stay the default export, because `ProjectsSectionSettings` loads this module lazily and
 * passes the import on as it is.
 */
export default function ProjectsSettings({ wsId }: { wsId: string }) {
  const { projectSettings, issueSettings } = useSidebarProjectPrefs(wsId)
  // Each call carries one group with only its changed fields, so this relies on `update` to keep
  // the fields that the patch leaves out.
  const update = useUpdateSidebarProjectPrefs(wsId)
  return (
    <>
      <ProjectsGroup settings={projectSettings} update={(patch) => update({ projectSettings: patch })} />
      <ProjectIssuesGroup wsId={wsId} settings={issueSettings} update={(patch) => update({ issueSettings: patch })} />
    </>
  )
}

interface ProjectsGroupProps {
  settings: SidebarProjectSettings
  /**
   * Takes only the fields that change. An array such as `statuses` counts as one field, so it has
   * to be passed complete.
   */
  update: (patch: Partial<SidebarProjectSettings>) => void
}

function ProjectsGroup({ settings, update }: ProjectsGroupProps) {
  const { t } = useT('layout')
  const labels = useProjectStatusLabels()
  // Used twice, as the visible label of the field and as the label of the select inside it.
  const ordering = t(($) => $.panels.work.projects_ordering)
  // The status chips filter `PROJECT_STATUS_ORDER` instead of adding to or removing from the
  // stored array. The result has a fixed order and no duplicates, whatever the order of the
  // clicks, which matters for the comparison with the defaults. If the order is A, B, C and only C
  // is stored, turning on A gives A, C. Nothing stops the user from turning off the last chip,
  // which stores an empty list.
  return (
    <SettingsGroup heading={t(($) => $.nav.projects)}>
      <SettingsField label={ordering}>
        <SortSelect
          label={ordering}
          value={settings.ordering}
          options={[
            { value: 'manual', label: t(($) => $.panels.work.projects_order_manual) },
            { value: 'name', label: t(($) => $.panels.work.projects_order_name) },
            { value: 'updated', label: t(($) => $.panels.work.projects_order_updated) },
            { value: 'created', label: t(($) => $.panels.work.projects_order_created) },
          ]}
          onChange={(value) => update({ ordering: value })}
        />
      </SettingsField>
      <SettingsChips caption={t(($) => $.panels.work.projects_show)}>
        {PROJECT_STATUS_ORDER.map((status) => (
          <DisplayChip
            key={status}
            pressed={settings.statuses.includes(status)}
            onPressedChange={(on) =>
              update({
                statuses: PROJECT_STATUS_ORDER.filter((other) =>
                  other === status ? on : settings.statuses.includes(other),
                ),
              })
            }
          >
            <span className={`size-2 flex-none rounded-full ${PROJECT_STATUS_CONFIG[status].dotColor}`} />
            <span className="truncate">{labels[status]}</span>
          </DisplayChip>
        ))}
      </SettingsChips>
      <SwitchField
        label={t(($) => $.panels.work.projects_only_mine)}
        checked={settings.onlyMine}
        onChange={(onlyMine) => update({ onlyMine })}
      />
      <SwitchField
        label={t(($) => $.panels.work.projects_show_no_project)}
        checked={settings.showNoProject}
        onChange={(showNoProject) => update({ showNoProject })}
      />
      <SwitchField
        label={t(($) => $.panels.work.projects_show_count)}
        checked={settings.showCount}
        onChange={(showCount) => update({ showCount })}
      />
      <SwitchField
        label={t(($) => $.panels.work.projects_minimal_icons)}
        checked={settings.minimalIcons}
        onChange={(minimalIcons) => update({ minimalIcons })}
      />
    </SettingsGroup>
  )
}

interface ProjectIssuesGroupProps {
  wsId: string
  settings: SidebarIssueSettings
  /**
   * Like the patch for projects, but statuses are stored the other way round: `hiddenStatuses`
   * lists those that are switched off, and it has to be complete.
   */
  update: (patch: Partial<SidebarIssueSettings>) => void
}

function ProjectIssuesGroup({ wsId, settings, update }: ProjectIssuesGroupProps) {
  const { t } = useT('layout')
  const { t: ofIssues } = useT('issues')
  // Chips are drawn for `activeStatuses` only, but the hidden list is computed from all
  // `statuses`. A status without a chip thus keeps its state when another one is toggled.
  const { statuses, activeStatuses } = useIssueStatuses(wsId)
  const statusLabel = useStatusLabel(wsId)
  const { sortBy, sortDirection } = settings
  // The statuses that are visible under the current settings. The chips take their pressed state
  // from this list, and each toggle starts from it rather than from the stored `hiddenStatuses`.
  const shown = shownSidebarStatuses(settings, statuses)
  const ordering = ofIssues(($) => $.display.sort)
  const assignee = t(($) => $.panels.work.settings_assignee)
  // A toggle writes the complement of `shown`, with the clicked status decided by `on`. With the
  // statuses A, B, C and A, B shown, turning off B stores B, C, and turning on C stores an empty
  // list. Keys that are no longer among `statuses` drop out on the next toggle. A new sort field
  // leaves the direction as it was, and the direction button's label depends on both, so it can
  // change with either.
  return (
    <SettingsGroup heading={t(($) => $.panels.work.project_issues_settings)}>
      <SettingsField label={ordering}>
        <SortSelect
          label={ordering}
          value={sortBy}
          options={SORT_FIELDS.map((value) => ({ value, label: ofIssues(($) => $.display[SORT_LABEL_KEY[value]]) }))}
          onChange={(value) => update({ sortBy: value })}
        />
        <SortDirectionButton
          label={ofIssues(($) => $.display[sortDirectionLabelKey(sortBy, sortDirection)])}
          onClick={() => update({ sortDirection: sortDirection === 'asc' ? 'desc' : 'asc' })}
        />
      </SettingsField>
      <SettingsChips caption={t(($) => $.panels.work.settings_status)}>
        {activeStatuses.map(({ key }) => (
          <DisplayChip
            key={key}
            pressed={shown.includes(key)}
            onPressedChange={(on) =>
              update({
                hiddenStatuses: statuses
                  .map((status) => status.key)
                  .filter((other) => (other === key ? !on : !shown.includes(other))),
              })
            }
          >
            <WorkspaceStatusIcon status={key} className="size-3.5" />
            <span className="truncate">{statusLabel(key)}</span>
          </DisplayChip>
        ))}
      </SettingsChips>
      <SettingsField label={assignee}>
        <SortSelect
          label={assignee}
          value={settings.assignee}
          options={[
            { value: 'anyone', label: t(($) => $.panels.work.assignee_anyone) },
            { value: 'me', label: t(($) => $.panels.work.assignee_me) },
            { value: 'my_agents', label: t(($) => $.panels.work.assignee_my_agents) },
            { value: 'me_and_my_agents', label: t(($) => $.panels.work.assignee_me_and_my_agents) },
          ]}
          onChange={(value) => update({ assignee: value })}
        />
      </SettingsField>
      <p className="text-faint-foreground">{t(($) => $.panels.work.assignee_projects_only)}</p>
      <SwitchField
        label={ofIssues(($) => $.display.show_sub_issues)}
        checked={settings.showSubIssues}
        onChange={(showSubIssues) => update({ showSubIssues })}
      />
    </SettingsGroup>
  )
}
