import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { ShieldAlert } from 'lucide-react'
import { useState } from 'react'
import { Confirm } from '../modals/confirm.tsx'

interface SavedAppRestrictionProps {
  /**
   * What the old setting restricts: the apps in the catalog, what an agent may do in an app, or the actions of an
   * account.
   */
  kind: 'catalog' | 'agent' | 'account'
  /** Removes the restriction. Undefined if the viewer may not do that. */
  onRestore?: () => Promise<unknown>
}

/** Warns that an old setting still restricts agents, and removes the restriction after a confirmation. */
export function SavedAppRestriction({ kind, onRestore }: SavedAppRestrictionProps) {
  const { t } = useT('settings')
  const [isOpen, setIsOpen] = useState(false)
  const action = t(($) => $.connected_apps.saved_access[kind === 'catalog' ? 'open_catalog' : 'allow_actions'])

  return (
    <Notice
      tone="warning"
      icon={<ShieldAlert />}
      action={
        onRestore && (
          <Confirm
            open={isOpen}
            onOpenChange={setIsOpen}
            title={action}
            description={t(($) => $.connected_apps.saved_access[`${kind}_confirm`])}
            cancelLabel={t(($) => $.connected_apps.saved_access.cancel)}
            confirmLabel={action}
            failure={t(($) => $.connected_apps.toast_failed)}
            onConfirm={onRestore}
            trigger={
              <Button size="sm" variant="outline" onClick={() => setIsOpen(true)}>
                {action}
              </Button>
            }
          />
        )
      }
    >
      {t(($) => $.connected_apps.saved_access[kind])}
      {!onRestore && (
        <span className="block text-muted-foreground">{t(($) => $.connected_apps.saved_access.admin_required)}</span>
      )}
    </Notice>
  )
}
