import type { PluginInstallation } from '@quorvel/core/api/endpoints/plugins.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useSetPluginEnabled, useUninstallPlugin } from '@quorvel/core/plugins/plugin-mutations.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { CalendarClock, Trash2 } from 'lucide-react'
import { toast } from 'sonner'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { SettingsCard } from '../../settings/blocks/settings-card.tsx'
import { ConfigForm } from './config-form.tsx'
import { PluginCardPart } from './plugin-card-part.tsx'
import { PluginHookActivity } from './plugin-hook-activity.tsx'
import { PluginMCPApproval } from './plugin-mcp-approval.tsx'
import { PluginScheduleActivity } from './plugin-schedule-activity.tsx'
import { ScheduleList } from './schedule-list.tsx'
import { ScopeList } from './scope-list.tsx'

interface InstalledPluginProps {
  installation: PluginInstallation
  wsId: string
  canManage: boolean
}

/** The card of an installed plugin: permissions, schedules, recent failures and settings. */
export function InstalledPlugin({ installation, wsId, canManage }: InstalledPluginProps) {
  const { t } = useT('settings')
  const { id, hooks, granted_scopes, surfaces, resources } = installation
  const scheduled = hooks.filter(({ schedule }) => schedule)
  const toolServers = hooks.filter(({ transport }) => transport === 'mcp')
  const contributions = [
    ...surfaces.map(({ name, type }) => `${name} (${type})`),
    ...hooks.map(({ name, triggers }) => `${name} (${triggers.join(', ')})`),
    ...resources.map(({ key, type }) => `${key} (${type})`),
  ].join(' · ')
  return (
    <SettingsCard>
      <article className="flex flex-col gap-5 p-4">
        {hooks.length > 0 && <PluginHookActivity wsId={wsId} installationId={id} />}
        <Heading installation={installation} wsId={wsId} canManage={canManage} />
        <PluginCardPart title={t(($) => $.plugins.granted_scopes)}>
          <ScopeList scopes={granted_scopes} />
        </PluginCardPart>
        {scheduled.length > 0 && (
          <>
            <PluginCardPart title={t(($) => $.plugins.schedule.title)} icon={<CalendarClock aria-hidden />}>
              <ScheduleList hooks={scheduled} showNextRun />
            </PluginCardPart>
            <PluginScheduleActivity wsId={wsId} installationId={id} hooks={scheduled} />
          </>
        )}
        {toolServers.length > 0 && (
          <PluginCardPart title={t(($) => $.plugins.mcp.badge)}>
            <div className="flex flex-col gap-4">
              {toolServers.map((hook) => (
                <PluginMCPApproval key={hook.key} wsId={wsId} installationId={id} hook={hook} canManage={canManage} />
              ))}
            </div>
          </PluginCardPart>
        )}
        {contributions && (
          <PluginCardPart title={t(($) => $.plugins.contributes)}>
            <p className="text-label font-normal text-pretty">{contributions}</p>
          </PluginCardPart>
        )}
        <ConfigForm wsId={wsId} installation={installation} canManage={canManage} />
      </article>
    </SettingsCard>
  )
}

function Heading({ installation, wsId, canManage }: InstalledPluginProps) {
  const { t } = useT('settings')
  const report = useReportedChange()
  const { mutateAsync: setEnabled, isPending: isSwitching } = useSetPluginEnabled(wsId)
  const { mutateAsync: uninstall, isPending: isUninstalling } = useUninstallPlugin(wsId)
  const { id, name, version, enabled, plugin_key, description } = installation
  const isDisabled = !canManage || isSwitching || isUninstalling
  // The card unmounts when an uninstall ends, and `mutate` callbacks don't run after that. So await the promise.
  const run = async (change: () => Promise<unknown>, done: string) => {
    const isDone = await report(
      change,
      t(($) => $.plugins.action_failed),
    )
    if (isDone) toast.success(done)
  }
  return (
    <header className="flex items-start gap-4">
      <div className="min-w-0 flex-1">
        <h4 className="flex flex-wrap items-center gap-2 text-body font-medium">
          {name}
          <Badge variant="secondary">{t(($) => $.plugins.version, { version })}</Badge>
          {!enabled && <Badge variant="outline">{t(($) => $.plugins.states.disabled)}</Badge>}
        </h4>
        <p className="font-mono text-caption text-muted-foreground">{plugin_key}</p>
        {description && <p className="mt-1 text-label font-normal text-pretty">{description}</p>}
      </div>
      <div className="flex flex-none items-center gap-2">
        <Switch
          aria-label={t(($) => $.plugins.enabled_label, { name })}
          checked={enabled}
          disabled={isDisabled}
          onCheckedChange={(isOn) =>
            void run(
              () => setEnabled({ installationId: id, enabled: isOn }),
              isOn ? t(($) => $.plugins.enabled) : t(($) => $.plugins.disabled),
            )
          }
        />
        <IconButton
          label={t(($) => $.plugins.uninstall, { name })}
          disabled={isDisabled && !isUninstalling}
          loading={isUninstalling}
          onClick={() =>
            void run(
              () => uninstall(id),
              t(($) => $.plugins.uninstalled),
            )
          }
        >
          <Trash2 />
        </IconButton>
      </div>
    </header>
  )
}
