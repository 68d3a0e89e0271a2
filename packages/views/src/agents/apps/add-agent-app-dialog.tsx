import type { AppCatalogEntry } from '@quorvel/core/api/endpoints/connected-apps.ts'
import { appAccountStatus } from '@quorvel/core/connected-apps/accounts.ts'
import { agentAppsWith, scopeForNewApp } from '@quorvel/core/connected-apps/agent-apps.ts'
import { useAgentApps } from '@quorvel/core/connected-apps/use-agent-apps.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { KEEPS_TEXT } from '@quorvel/ui/lib/typed-text.ts'
import { useIsBusy } from '@quorvel/ui/hooks/use-blocks-closing.ts'
import { useMemo, useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { APP_PAGE_SIZE } from '../../apps/app-page-size.ts'
import { ComposioToolkitLogo } from '../../apps/composio-toolkit-logo.tsx'
import { useAppCategoryLabel } from '../../apps/directory/categories.ts'
import { useAppStatusLabel } from '../../apps/use-app-status-label.ts'
import { useSaveAgentApps } from './use-save-agent-apps.ts'

interface AddAgentAppDialogProps {
  agent: Agent
  open: boolean
  onOpenChange: (open: boolean) => void
}

export function AddAgentAppDialog({ agent, open, onOpenChange }: AddAgentAppDialogProps) {
  const { t } = useT('agents')
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="flex max-h-[min(40rem,calc(100dvh-3rem))] flex-col sm:max-w-lg">
        <DialogHeader>
          <DialogTitle>{t(($) => $.add_app_dialog.title, { agent: agent.name })}</DialogTitle>
          <DialogDescription>{t(($) => $.add_app_dialog.description)}</DialogDescription>
        </DialogHeader>
        {/* The content is only mounted while the dialog is open, so that the search is empty each time it opens. */}
        <AppChoice agent={agent} onAdded={() => onOpenChange(false)} />
      </DialogContent>
    </Dialog>
  )
}

interface AppChoiceProps {
  agent: Agent
  onAdded: () => void
}

function AppChoice({ agent, onAdded }: AppChoiceProps) {
  const { t } = useT('agents')
  const { t: ofSettings } = useT('settings')
  const { apps, overview, catalog, catalogQuery, appsQuery, isReady } = useAgentApps(agent.id)
  const labels = useAppCategoryLabel()
  const { saveAndWait, showFailure } = useSaveAgentApps(agent.id)
  /** The slug of the app for which the request to add it is running. */
  const [adding, setAdding] = useState<string>()
  useIsBusy(adding !== undefined)
  const [search, setSearch] = useState('')
  const [extended, setExtended] = useState({ search: '', count: APP_PAGE_SIZE })

  const available = useMemo(() => {
    const used = new Set(apps.map(({ toolkit_slug }) => toolkit_slug))
    return catalog
      .filter(({ slug, allowed }) => allowed !== false && !used.has(slug))
      .map((entry) => ({
        entry,
        texts: [entry.name, entry.category, labels.entry(entry) ?? '']
          .map((text) => text.toLowerCase())
          .concat(entry.slug),
      }))
  }, [apps, catalog, labels])
  const isMixed = new Set(available.map(({ entry }) => entry.curated)).size > 1
  const query = search.trim().toLowerCase()
  const matches = query ? available.filter(({ texts }) => texts.some((text) => text.includes(query))) : available
  const count = extended.search === search ? extended.count : APP_PAGE_SIZE
  const rest = matches.length - count

  const add = async (entry: AppCatalogEntry) => {
    if (!isReady || adding !== undefined) return
    setAdding(entry.slug)
    const account_scope = scopeForNewApp(overview, entry.slug, entry.recommended_scope)
    try {
      await saveAndWait((held) => agentAppsWith(held, entry.slug, account_scope))
      toast.success(t(($) => $.add_app_dialog.added_toast, { app: entry.name || entry.slug, agent: agent.name }))
      onAdded()
    } catch (error) {
      showFailure(error)
    }
    setAdding(undefined)
  }
  return (
    <>
      <Input
        {...KEEPS_TEXT}
        value={search}
        aria-label={t(($) => $.add_app_dialog.search_label)}
        placeholder={t(($) => $.add_app_dialog.search, { count: available.length })}
        onChange={({ target: { value } }) => setSearch(value)}
      />
      <div className="-mx-2 min-h-40 flex-1 overflow-y-auto">
        {catalogQuery.isLoadingError || appsQuery.isLoadingError ? (
          <p role="alert" className="px-2 text-destructive">
            {t(($) => $.add_app_dialog.load_failed)}
          </p>
        ) : catalogQuery.isPending || appsQuery.isPending ? (
          <p className="px-2 text-muted-foreground">{t(($) => $.tab_body.connected_apps.loading)}</p>
        ) : matches.length === 0 ? (
          <p className="px-2 text-muted-foreground">{t(($) => $.add_app_dialog.empty)}</p>
        ) : (
          <ul>
            {matches.slice(0, count).map(({ entry }) => (
              <AppChoiceRow
                key={entry.slug}
                entry={entry}
                hint={<AppHint entry={entry} category={labels.entry(entry)} overview={overview} />}
                isMarked={isMixed && entry.curated}
                isAdding={adding === entry.slug}
                disabled={!isReady || (adding !== undefined && adding !== entry.slug)}
                onAdd={() => void add(entry)}
              />
            ))}
            {rest > 0 && (
              <li className="px-2 py-1">
                <Button
                  size="sm"
                  variant="ghost"
                  className="w-full"
                  onClick={() => setExtended({ search, count: count + APP_PAGE_SIZE })}
                >
                  {ofSettings(($) => $.connected_apps.hub.show_more)} {rest}
                </Button>
              </li>
            )}
          </ul>
        )}
      </div>
    </>
  )
}

interface AppChoiceRowProps {
  entry: AppCatalogEntry
  hint: ReactNode
  isMarked: boolean
  isAdding: boolean
  disabled: boolean
  onAdd: () => void
}

function AppChoiceRow({ entry, hint, isMarked, isAdding, disabled, onAdd }: AppChoiceRowProps) {
  const { t } = useT('agents')
  const name = entry.name || entry.slug
  return (
    <li className="flex min-h-13 items-center gap-3 rounded-sm px-2 py-1.5 hover:bg-surface-hover">
      <ComposioToolkitLogo slug={entry.slug} name={name} fallbackLogo={entry.logo} />
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-2">
          <span className="truncate font-medium">{name}</span>
          {isMarked && <Badge variant="secondary">{t(($) => $.add_app_dialog.curated)}</Badge>}
        </div>
        <div className="truncate text-caption text-muted-foreground">{hint}</div>
      </div>
      <Button
        size="sm"
        variant="outline"
        aria-label={t(($) => $.add_app_dialog.add_aria, { app: name })}
        loading={isAdding}
        disabled={disabled}
        onClick={onAdd}
      >
        {t(($) => $.add_app_dialog.add)}
      </Button>
    </li>
  )
}

interface AppHintProps {
  entry: AppCatalogEntry
  category: string | undefined
  overview: ReturnType<typeof useAgentApps>['overview']
}

/** Tells which kind of account is recommended for the app, and whether one is connected. */
function AppHint({ entry, category, overview }: AppHintProps) {
  const { t } = useT('agents')
  const statusLabel = useAppStatusLabel()
  const { slug, recommended_scope: recommended } = entry
  const first =
    recommended === 'team'
      ? t(($) => $.add_app_dialog.recommended_team)
      : recommended === 'personal'
        ? t(($) => $.add_app_dialog.recommended_personal)
        : category
  const account =
    overview &&
    (scopeForNewApp(overview, slug, recommended) === 'team'
      ? t(($) => $.add_app_dialog.team_connected)
      : statusLabel(appAccountStatus(overview, 'personal', slug)))
  return [first, account].filter(Boolean).join(' · ')
}
