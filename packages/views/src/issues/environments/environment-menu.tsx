import type { IssueEnvironment } from '@quorvel/core/api/endpoints/environments.ts'
import { isDeclared, isLive } from '@quorvel/core/issues/environments/environment-rules.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Ellipsis, RotateCcw, ScrollText, Square } from 'lucide-react'
import { useState } from 'react'
import { Confirm } from '../../modals/confirm.tsx'
import type { EnvironmentAccess } from './environment-row.tsx'
import { MenuNote } from './menu-note.tsx'

interface EnvironmentMenuProps {
  env: IssueEnvironment
  title: string
  access: EnvironmentAccess
  can: { stop: boolean; restart: boolean; readLog: boolean }
  onViewLog: () => void
  onRestart: () => void
  onStop: () => void
}

export function EnvironmentMenu({ env, title, access, can, onViewLog, onRestart, onStop }: EnvironmentMenuProps) {
  const { t } = useT('issues')
  const [isConfirming, setConfirming] = useState(false)
  const { offline, machineTitle, originLabel } = access
  const declared = isDeclared(env)
  const showsControls = env.can_control || offline || !env.controllable
  const offlineLabel = offline && machineTitle && t(($) => $.environments.machine_offline, { machine: machineTitle })
  return (
    <>
      <DropdownMenu>
        <DropdownMenuTrigger
          render={
            <IconButton size="icon-xs" label={t(($) => $.environments.more_actions, { name: title })}>
              <Ellipsis />
            </IconButton>
          }
        />
        <DropdownMenuContent align="end">
          <DropdownMenuLabel>{offlineLabel || originLabel || title}</DropdownMenuLabel>
          <DropdownMenuItem disabled={!can.readLog} onClick={onViewLog}>
            <ScrollText />
            {t(($) => $.environments.view_logs)}
          </DropdownMenuItem>
          {!declared && <MenuNote>{t(($) => $.environments.detected_no_logs)}</MenuNote>}
          {declared && showsControls && (
            <DropdownMenuItem disabled={!can.restart} onClick={onRestart}>
              <RotateCcw />
              {t(($) => $.environments.restart)}
            </DropdownMenuItem>
          )}
          {isLive(env) && showsControls && (
            <>
              <DropdownMenuSeparator />
              <DropdownMenuItem disabled={!can.stop} onClick={declared ? onStop : () => setConfirming(true)}>
                <Square />
                {declared ? t(($) => $.environments.stop) : t(($) => $.environments.stop_confirm_item)}
              </DropdownMenuItem>
            </>
          )}
          {offline ? (
            <MenuNote>{t(($) => $.environments.offline_hint)}</MenuNote>
          ) : !env.controllable ? (
            <MenuNote>{t(($) => $.environments.outdated_hint)}</MenuNote>
          ) : (
            !env.can_control && (
              <>
                <DropdownMenuSeparator />
                <MenuNote>{t(($) => $.environments.no_permission_hint)}</MenuNote>
              </>
            )
          )}
        </DropdownMenuContent>
      </DropdownMenu>
      <Confirm
        open={isConfirming}
        onOpenChange={setConfirming}
        title={t(($) => $.environments.stop_confirm_title, { name: title })}
        description={t(($) => $.environments.stop_confirm_body, { process: env.name })}
        cancelLabel={t(($) => $.environments.cancel)}
        confirmLabel={t(($) => $.environments.stop)}
        destructive
        onConfirm={onStop}
      />
    </>
  )
}
