import type { QuickAction } from '@quorvel/core/api/endpoints/catalog.ts'
import { changedFields } from '@quorvel/core/lib/changed-fields.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import {
  quickActionListOptions,
  useCreateQuickAction,
  useDeleteQuickAction,
  useUpdateQuickAction,
} from '@quorvel/core/quick-actions/quick-action-data.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DropdownMenuItem } from '@quorvel/ui/components/dropdown-menu.tsx'
import { useQuery } from '@tanstack/react-query'
import { Archive, ArchiveRestore, Globe, Lock, Pencil, Plus, Trash2, TriangleAlert, Zap } from 'lucide-react'
import { useMemo, useState } from 'react'
import { Confirm } from '../../modals/confirm.tsx'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { SettingsTab } from '../../settings/blocks/settings-tab.tsx'
import {
  CatalogBody,
  CatalogHeader,
  CatalogRow,
  CatalogRowMenu,
  CatalogTable,
  CatalogToolbar,
} from '../../settings/catalog/catalog-table.tsx'
import { formatCatalogDate } from '../../settings/catalog/format-catalog-date.ts'
import { useRecordDialog } from '../../settings/catalog/use-record-dialog.ts'
import { QuickActionDialog } from './quick-action-dialog.tsx'
import {
  isStale,
  quickActionInput,
  sortQuickActions,
  toFormState,
  type QuickActionFormState,
} from './quick-action-rules.ts'

const none: QuickAction[] = []

/** The settings page for quick actions. Lists the public ones of the workspace and the user's own. */
export function QuickActionsTab() {
  const { t } = useT('settings')
  const query = useQuery(quickActionListOptions(useWorkspaceId(), true))
  const { data = none } = query
  const actions = useMemo(() => sortQuickActions(data), [data])
  const { mutateAsync: create } = useCreateQuickAction()
  const { mutateAsync: update } = useUpdateQuickAction()
  const { mutateAsync: remove } = useDeleteQuickAction()
  const [search, setSearch] = useState('')
  const { openDialog, edited, dialog } = useRecordDialog(actions)
  const [deleted, setDeleted] = useState<QuickAction>()
  const words = search.trim().toLowerCase()
  const shown = actions.filter(({ name, target_name }) =>
    [name, target_name ?? ''].some((text) => text.toLowerCase().includes(words)),
  )
  const submit = async (form: QuickActionFormState) => {
    if (edited) await update({ id: edited.id, ...quickActionInput(changedFields(toFormState(edited), form)) })
    else await create(quickActionInput(form))
  }
  return (
    <SettingsTab
      title={t(($) => $.quick_actions.title)}
      description={t(($) => $.quick_actions.description)}
      scope="workspace"
    >
      <CatalogToolbar value={search} onChange={setSearch} placeholder={t(($) => $.quick_actions.search_placeholder)}>
        <Button size="sm" className="ml-auto" onClick={() => openDialog()}>
          <Plus />
          {t(($) => $.quick_actions.add)}
        </Button>
      </CatalogToolbar>
      <CatalogTable columns="minmax(10rem, 1.4fr) minmax(7rem, 1fr) calc(8rem * var(--font-scale)) 5rem 7rem">
        <CatalogHeader
          titles={(['name', 'target', 'visibility', 'usage', 'updated'] as const).map((key) =>
            t(($) => $.quick_actions.columns[key]),
          )}
        />
        <CatalogBody
          query={query}
          isEmpty={shown.length === 0}
          icon={Zap}
          texts={{
            loading: t(($) => $.quick_actions.loading),
            failed: t(($) => $.quick_actions.load_failed),
            empty: search ? t(($) => $.quick_actions.no_results) : t(($) => $.quick_actions.empty_title),
            emptyHint: search ? undefined : t(($) => $.quick_actions.empty_hint),
          }}
        >
          {shown.map((action) => (
            <QuickActionRow
              key={action.id}
              action={action}
              onEdit={() => openDialog(action)}
              onDelete={() => setDeleted(action)}
            />
          ))}
        </CatalogBody>
      </CatalogTable>
      <QuickActionDialog {...dialog} action={edited} onSubmit={submit} />
      <Confirm
        open={deleted !== undefined}
        onOpenChange={() => setDeleted(undefined)}
        title={t(($) => $.quick_actions.delete_title)}
        description={t(($) => $.quick_actions.delete_description)}
        cancelLabel={t(($) => $.quick_actions.cancel)}
        confirmLabel={t(($) => $.quick_actions.delete)}
        destructive
        onConfirm={() => deleted && remove(deleted.id)}
      />
    </SettingsTab>
  )
}

interface QuickActionRowProps {
  action: QuickAction
  onEdit: () => void
  onDelete: () => void
}

function QuickActionRow({ action, onEdit, onDelete }: QuickActionRowProps) {
  const { t } = useT('settings')
  const locale = useLocale()
  const report = useReportedChange()
  const { mutateAsync: update } = useUpdateQuickAction()
  const { id, name, status, use_count: count, updated_at: updatedAt } = action
  const isActive = status === 'active'
  const toggle = () => void report(() => update({ id, status: isActive ? 'archived' : 'active' }))
  return (
    <CatalogRow
      icon={<Zap size={14} aria-hidden />}
      name={
        <>
          <span className={isActive ? 'truncate' : 'truncate text-muted-foreground'}>{name}</span>
          {!isActive && <Badge variant="outline">{t(($) => $.quick_actions.archived)}</Badge>}
        </>
      }
      meta={
        <>
          <TargetLine action={action} />
          <span>
            <VisibilityBadge action={action} />
          </span>
          <span className={isStale(action) ? 'text-warning' : ''}>
            {count === 0 ? t(($) => $.quick_actions.never_used) : t(($) => $.quick_actions.used_count, { count })}
          </span>
          <span>{formatCatalogDate(updatedAt, locale)}</span>
        </>
      }
      menu={
        <CatalogRowMenu label={t(($) => $.quick_actions.actions_open, { name })}>
          <DropdownMenuItem onClick={onEdit}>
            <Pencil />
            {t(($) => $.quick_actions.edit)}
          </DropdownMenuItem>
          <DropdownMenuItem onClick={toggle}>
            {isActive ? <Archive /> : <ArchiveRestore />}
            {isActive ? t(($) => $.quick_actions.archive) : t(($) => $.quick_actions.unarchive)}
          </DropdownMenuItem>
          <DropdownMenuItem variant="destructive" onClick={onDelete}>
            <Trash2 />
            {t(($) => $.quick_actions.delete)}
          </DropdownMenuItem>
        </CatalogRowMenu>
      }
    />
  )
}

/** Shows which agent or squad the quick action mentions. Warns if the action is public but not everybody can start that agent or squad. */
function TargetLine({ action }: { action: QuickAction }) {
  const { t } = useT('settings')
  const { assignee_type, target_missing, target_name, target_public, visibility } = action
  const line = 'flex min-w-0 items-center gap-1.5'
  if (!assignee_type) return <span className="truncate">{t(($) => $.quick_actions.no_target)}</span>
  if (target_missing)
    return (
      <span className={cn(line, 'text-destructive')}>
        <TriangleAlert size={12} aria-hidden className="flex-none" />
        <span className="truncate">{t(($) => $.quick_actions.target_missing)}</span>
      </span>
    )
  const isMismatched = visibility === 'public' && target_public !== true
  return (
    <span className={cn(line, isMismatched && 'text-warning')}>
      {isMismatched && <TriangleAlert size={12} aria-hidden className="flex-none" />}
      <span className="truncate">
        {target_name}
        {target_public !== true && ` · ${t(($) => $.quick_actions.target_private)}`}
      </span>
    </span>
  )
}

function VisibilityBadge({ action: { visibility } }: { action: QuickAction }) {
  const { t } = useT('settings')
  if (visibility === 'public')
    return (
      <Badge variant="secondary">
        <Globe size={10} aria-hidden />
        {t(($) => $.quick_actions.visibility_public)}
      </Badge>
    )
  return (
    <Badge variant="outline">
      {visibility === 'private' && <Lock size={10} aria-hidden />}
      {visibility === 'private' ? t(($) => $.quick_actions.visibility_private) : visibility}
    </Badge>
  )
}
