import type { Autopilot } from '@quorvel/core/api/endpoints/autopilots.ts'
import {
  autopilotListOptions,
  isAutopilotFailing,
  type AutopilotList,
} from '@quorvel/core/autopilots/autopilot-queries.ts'
import { useAutopilotsViewStore } from '@quorvel/core/autopilots/autopilot-view-store.ts'
import { wakeupCountsOptions } from '@quorvel/core/issue-wakeups/wakeup-lists.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isPathWithin } from '@quorvel/core/paths/is-path-within.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { useQuery } from '@tanstack/react-query'
import { AlarmClock, Plus, Zap } from 'lucide-react'
import { TRIGGER_ICONS, TRIGGER_KINDS } from '../../autopilots/autopilot-display.tsx'
import { AUTOPILOT_TEMPLATES } from '../../autopilots/autopilot-templates.ts'
import { isWakeupsTab, wakeupsHref } from '../../issue-wakeups/wakeups-tab.ts'
import { PanelBody } from '../../layout/list-column/panel-body.tsx'
import { PanelHeader } from '../../layout/list-column/panel-header.tsx'
import { PanelCount, PanelLink, PanelList } from '../../layout/list-column/panel-link.tsx'
import { PanelSection } from '../../layout/list-column/panel-section.tsx'
import { useNavigation } from '../../navigation/navigation-context.tsx'

const PANEL_TEMPLATE_LIMIT = 3

const withoutArchived = ({ autopilots }: AutopilotList) => autopilots.filter(({ status }) => status !== 'archived')

/** Lists the autopilots with their state, and templates for new ones. */
export function AutopilotsPanel() {
  const { t } = useT('layout')
  const { t: ofAutopilots } = useT('autopilots')
  const wsId = useWorkspaceId()
  const paths = useWorkspacePaths()
  const { pathname, searchParams, push } = useNavigation()
  const { data: autopilots = [] } = useQuery({ ...autopilotListOptions(wsId), select: withoutArchived })
  const { data: wakeups } = useQuery(wakeupCountsOptions(wsId))
  const page = paths.autopilots()
  const showsWakeups = isWakeupsTab(searchParams)
  return (
    <>
      <PanelHeader title={t(($) => $.nav.autopilots)}>
        <IconButton
          label={ofAutopilots(($) => $.page.new_autopilot)}
          tooltipSide="bottom"
          onClick={() => push(`${page}?create=1`)}
        >
          <Plus />
        </IconButton>
      </PanelHeader>
      <PanelBody>
        <PanelList>
          <PanelLink
            href={page}
            label={t(($) => $.panels.autopilots.all)}
            active={pathname === page && !showsWakeups}
            icon={<Zap />}
            trailing={<PanelCount value={autopilots.length} />}
            onNavigate={() => useAutopilotsViewStore.getState().setScope('all')}
          />
          <PanelLink
            href={wakeupsHref(page)}
            label={ofAutopilots(($) => $.wakeups.title)}
            active={pathname === page && showsWakeups}
            icon={<AlarmClock />}
            trailing={<PanelCount value={wakeups?.counts.active ?? 0} />}
          />
        </PanelList>
        {autopilots.length > 0 && (
          <PanelSection label={t(($) => $.panels.autopilots.list)}>
            <PanelList>
              {autopilots.map((autopilot) => {
                const { id, title, trigger_kinds: kinds } = autopilot
                const Icon = TRIGGER_ICONS[kinds[0] ?? ''] ?? Zap
                const href = paths.autopilotDetail(id)
                return (
                  <PanelLink
                    key={id}
                    href={href}
                    label={title}
                    active={isPathWithin(pathname, href)}
                    icon={<Icon />}
                    description={hasDescription(autopilot) && <AutopilotDescription autopilot={autopilot} />}
                  />
                )
              })}
            </PanelList>
          </PanelSection>
        )}
        <PanelSection label={t(($) => $.panels.autopilots.templates)}>
          <PanelList>
            {AUTOPILOT_TEMPLATES.slice(0, PANEL_TEMPLATE_LIMIT).map(({ id, icon: Icon }) => (
              <PanelLink
                key={id}
                href={`${page}?template=${encodeURIComponent(id)}`}
                label={ofAutopilots(($) => $.templates[id].title)}
                active={false}
                icon={<Icon />}
              />
            ))}
          </PanelList>
        </PanelSection>
      </PanelBody>
    </>
  )
}

const hasDescription = (autopilot: Autopilot) =>
  isAutopilotFailing(autopilot) || autopilot.status === 'paused' || autopilot.trigger_kinds.length > 0

/** Shows whether the autopilot has failed or is paused. Otherwise, lists what triggers it. */
function AutopilotDescription({ autopilot }: { autopilot: Autopilot }) {
  const { t } = useT('autopilots')
  if (isAutopilotFailing(autopilot)) return <span className="text-destructive">{t(($) => $.run_status.failed)}</span>
  if (autopilot.status === 'paused') return t(($) => $.status.paused)
  return autopilot.trigger_kinds
    .map((kind) => (TRIGGER_KINDS.some((known) => known === kind) ? t(($) => $.trigger_kind[kind]) : kind))
    .join(' · ')
}
