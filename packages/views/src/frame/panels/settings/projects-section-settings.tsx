/*
 * Wraps the project settings in a popover and decides whether they can be reset. The popover and
 * the lazily loaded fields read the same preferences by `wsId`, so no values are passed between
 * them.
 */
import {
  useSidebarProjectPrefs,
  useUpdateSidebarProjectPrefs,
} from '@quorvel/core/issues/surface/sidebar/project-prefs.ts'
import {
  DEFAULT_SIDEBAR_ISSUE_SETTINGS,
  DEFAULT_SIDEBAR_PROJECT_SETTINGS,
} from '@quorvel/core/issues/surface/sidebar/settings.ts'
import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { hashKey } from '@tanstack/react-query'
import { SectionSettingsPopover } from '../../../layout/list-column/settings/section-settings-popover.tsx'

const ProjectsSettings = lazyComponent(() => import('./projects-settings.tsx'))

/**
 * Has the same two keys as the preferences, because it is both compared with them and sent as the
 * update. A reset therefore covers both groups.
 */
const defaults = {
  projectSettings: DEFAULT_SIDEBAR_PROJECT_SETTINGS,
  issueSettings: DEFAULT_SIDEBAR_ISSUE_SETTINGS,
}

/**
 * Sets which projects the work panel lists, and which issues an expanded project shows. The server stores this, so it
 * applies to all devices.
 */
export function ProjectsSectionSettings({ wsId, className }: { wsId: string; className: string }) {
  const { t } = useT('layout')
  const { projectSettings, issueSettings } = useSidebarProjectPrefs(wsId)
  const update = useUpdateSidebarProjectPrefs(wsId)
  // Compares by content, as the objects may differ in identity. `hashKey` ignores the order of
  // properties but not that of arrays.
  const isDefault = hashKey([{ projectSettings, issueSettings }]) === hashKey([defaults])
  return (
    <SectionSettingsPopover
      label={t(($) => $.panels.work.projects_settings)}
      className={className}
      onReset={isDefault ? undefined : () => update(defaults)}
    >
      <ProjectsSettings wsId={wsId} />
    </SectionSettingsPopover>
  )
}
