/*
 * Shows the label settings with one view for issues and one for skills. The scope is read from the
 * URL and has no state here, so switching views means changing the URL, which then renders the
 * other `LabelManager`. Its key gives each scope a fresh instance.
 */
import { labelListOptions } from '@quorvel/core/labels/label-queries.ts'
import type { LabelCatalog } from '@quorvel/core/labels/keys.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useQuery } from '@tanstack/react-query'
import { useNavigation } from '../navigation/navigation-context.tsx'
import { SettingsTab } from '../settings/blocks/settings-tab.tsx'
import { SettingsViewTabs } from '../settings/blocks/settings-view-tabs.tsx'
import { LabelManager } from './label-manager.tsx'

/** The settings for the labels of issues and of skills. The URL determines which of them are shown. */
export function LabelsTab() {
  const { t } = useT('settings')
  const ws = useWorkspaceId()
  const { searchParams, pathname, replace } = useNavigation()
  // Any other value, or none, means `issue`.
  const scope: LabelCatalog = searchParams.get('scope') === 'skill' ? 'skill' : 'issue'
  // Both lists are loaded whichever is shown, because both views display their count.
  const counts = {
    issue: useQuery(labelListOptions(ws, 'issue')).data?.length,
    skill: useQuery(labelListOptions(ws, 'skill')).data?.length,
  }
  const show = (next: LabelCatalog) => {
    // A copy, which keeps the other parameters: `tab=labels&scope=skill` becomes `tab=labels` for
    // issues.
    const params = new URLSearchParams(searchParams)
    if (next === 'skill') params.set('scope', 'skill')
    else params.delete('scope')
    // Replaces the history entry, so Back doesn't step through the views.
    replace(`${pathname}?${params.toString()}`)
  }
  const title = t(($) => $.labels.title)
  return (
    <SettingsTab title={title} description={t(($) => $.labels.description)} scope="workspace">
      <div className="mt-4">
        <SettingsViewTabs
          label={title}
          value={scope}
          onChange={show}
          items={(['issue', 'skill'] as const).map((value) => {
            // Undefined until the list has loaded, and then left out. A count of 0 is passed on.
            const count = counts[value]
            return { value, label: t(($) => $.labels.scopes[value]), ...(count !== undefined && { count }) }
          })}
        />
      </div>
      <LabelManager key={scope} scope={scope} />
    </SettingsTab>
  )
}
