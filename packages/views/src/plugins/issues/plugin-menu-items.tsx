import type { MenuPrimitives } from '@quorvel/ui/components/dropdown-menu.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { Plug } from 'lucide-react'
import { useModalStore } from '../../modals/modal-store.ts'
import {
  pluginHookActionKey,
  pluginSurfaceKey,
  usePluginHookActions,
  usePluginModalSurfaces,
} from './plugin-contributions.ts'
import { isRunning, useRunPluginHook } from './use-run-plugin-hook.ts'

interface PluginMenuItemsProps extends Pick<MenuPrimitives, 'Item'> {
  issueId: string
}

/** Issue menu entries that run the manual hooks of plugins. */
export function PluginHookMenuItems({
  issueId,
  Item,
  Separator,
}: PluginMenuItemsProps & Partial<Pick<MenuPrimitives, 'Separator'>>) {
  const actions = usePluginHookActions()
  const { run, running } = useRunPluginHook()
  if (actions.length === 0) return null
  return (
    <>
      {Separator && <Separator />}
      {actions.map((action) => {
        const isBusy = isRunning(running, action)
        return (
          <Item key={pluginHookActionKey(action)} disabled={isBusy} onClick={() => void run(action, issueId)}>
            {isBusy ? <Spinner /> : <Plug />}
            <EntryText name={action.hook.name} plugin={action.installation.name} />
          </Item>
        )
      })}
    </>
  )
}

/** Issue menu entries that open the dialogs of plugins. */
export function PluginModalMenuItems({ issueId, Item }: PluginMenuItemsProps) {
  const targets = usePluginModalSurfaces()
  const openModal = useModalStore(({ open }) => open)
  return targets.map((target) => {
    const key = pluginSurfaceKey(target)
    return (
      <Item key={key} onClick={() => openModal('plugin-surface', { target: key, issueId })}>
        <Plug />
        <EntryText name={target.surface.name} plugin={target.installation.name} />
      </Item>
    )
  })
}

const EntryText = ({ name, plugin }: { name: string; plugin: string }) => (
  <>
    <span className="min-w-0 flex-1 truncate">{name}</span>
    <span className="max-w-28 truncate text-caption text-muted-foreground">{plugin}</span>
  </>
)
