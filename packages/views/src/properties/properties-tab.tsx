/*
 * Shows the custom properties of a workspace as a searchable table, from which admins create,
 * edit, archive and restore them. One query supplies the rows, the active count and the record for
 * the editor dialog; search text and the switch for archived ones only narrow what is shown. Rows
 * report edit and archive clicks to the tab, which holds the state of both dialogs, while
 * restoring is done by the row itself. Members without the right to manage see the same table
 * without its actions, plus a notice.
 */
import { isAdminRole } from '@quorvel/core/agents/permissions.ts'
import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { propertyUsageListOptions } from '@quorvel/core/properties/property-list.ts'
import { useUpdateProperty } from '@quorvel/core/properties/property-mutations.ts'
import { useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DropdownMenuItem } from '@quorvel/ui/components/dropdown-menu.tsx'
import { Label } from '@quorvel/ui/components/label.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { useQuery } from '@tanstack/react-query'
import { Archive, ArchiveRestore, Pencil, Plus, SlidersHorizontal } from 'lucide-react'
import { useId, useState } from 'react'
import { Confirm } from '../modals/confirm.tsx'
import { useReportedChange } from '../platform/use-reported-change.ts'
import { SettingsReadOnlyNotice } from '../settings/blocks/settings-read-only-notice.tsx'
import { SettingsTab } from '../settings/blocks/settings-tab.tsx'
import {
  CatalogBody,
  CatalogHeader,
  CatalogRow,
  CatalogRowMenu,
  CatalogTable,
  CatalogToolbar,
} from '../settings/catalog/catalog-table.tsx'
import { formatCatalogDate } from '../settings/catalog/format-catalog-date.ts'
import { useRecordDialog } from '../settings/catalog/use-record-dialog.ts'
import { MAX_ACTIVE_PROPERTIES } from './property-definition.ts'
import { PropertyEditorDialog } from './property-editor-dialog.tsx'
import { PropertyIcon } from './property-icon.tsx'
import { PropertyOptionChips } from './property-option-chips.tsx'
import { PropertyTypeLabel } from './property-type-label.tsx'

/**
 * One shared array, so that the fallback keeps its identity between renders. A literal `[]` in the
 * component would be a new list for `useRecordDialog` at each render without data.
 */
const none: Property[] = []

/** Settings for the custom properties of a workspace. */
export function PropertiesTab() {
  const { t } = useT('settings')
  const ws = useWorkspaceId()
  // The role can be null. The read-only notice and the admin hint are held back then, so that
  // nobody is told about missing rights before a role is there.
  const { role } = useCurrentMember(ws)
  const canManage = isAdminRole(role)
  const query = useQuery(propertyUsageListOptions(ws))
  const { data: properties = none } = query
  const [search, setSearch] = useState('')
  const [showsArchived, setShowsArchived] = useState(false)
  // Called without a property, `openDialog` starts a new one; called with a property, it edits
  // that one, which reaches the editor as `edited`.
  const { openDialog, edited, dialog } = useRecordDialog(properties)
  // The property whose archiving awaits confirmation. Setting it opens the dialog and clearing it
  // closes the dialog, so there is no separate open flag.
  const [archived, setArchived] = useState<Property>()
  const switchId = useId()
  // Matched as one piece of text, not word by word: ' Size ' becomes 'size' and finds 'Shirt
  // size', but 'size shirt' doesn't. A blank search matches every name.
  const words = search.trim().toLowerCase()
  // Counts the whole list and not the shown rows, because the limit applies whatever the search or
  // the switch hides. With 50 active and 3 archived properties the button for a new one is
  // disabled; with 49 active ones it is enabled. The hint with the count waits for data, as it
  // would otherwise claim 0.
  const activeCount = properties.filter((property) => !property.archived).length
  // Both conditions must hold: an archived property appears only with the switch on, and even then
  // only if its name matches.
  const shown = properties.filter(
    (property) => (showsArchived || !property.archived) && property.name.toLowerCase().includes(words),
  )
  return (
    <SettingsTab title={t(($) => $.properties.title)} scope="workspace">
      {role !== null && !canManage && <SettingsReadOnlyNotice wsId={ws} />}
      <CatalogToolbar value={search} onChange={setSearch} placeholder={t(($) => $.properties.search_placeholder)}>
        <span className="flex items-center gap-2">
          <Switch id={switchId} size="sm" checked={showsArchived} onCheckedChange={setShowsArchived} />
          <Label htmlFor={switchId} className="font-normal">
            {t(($) => $.properties.show_archived)}
          </Label>
        </span>
        <span className="ml-auto flex items-center gap-3">
          {query.data && (
            <span className="text-caption text-muted-foreground tabular-nums">
              {t(($) => $.properties.limit_hint, { count: activeCount, max: MAX_ACTIVE_PROPERTIES })}
            </span>
          )}
          {canManage && (
            <Button size="sm" disabled={activeCount >= MAX_ACTIVE_PROPERTIES} onClick={() => openDialog()}>
              <Plus />
              {t(($) => $.properties.new_property)}
            </Button>
          )}
        </span>
      </CatalogToolbar>
      {role !== null && !canManage && (
        <p className="mt-2 text-caption text-muted-foreground">{t(($) => $.properties.editor.admin_hint)}</p>
      )}
      <CatalogTable columns="minmax(10rem, 1fr) 6rem minmax(10rem, 1.4fr) 6rem 7rem">
        <CatalogHeader
          titles={(['name', 'type', 'options', 'usage', 'updated'] as const).map((key) =>
            t(($) => $.properties.columns[key]),
          )}
        />
        <CatalogBody
          query={query}
          isEmpty={shown.length === 0}
          icon={SlidersHorizontal}
          texts={{
            loading: t(($) => $.properties.loading),
            failed: t(($) => $.properties.load_failed),
            empty: search ? t(($) => $.properties.no_results) : t(($) => $.properties.empty),
            emptyHint: search ? undefined : t(($) => $.properties.empty_hint),
          }}
        >
          {shown.map((property) => (
            <PropertyRow
              key={property.id}
              property={property}
              canManage={canManage}
              onEdit={() => openDialog(property)}
              onArchive={() => setArchived(property)}
            />
          ))}
        </CatalogBody>
      </CatalogTable>
      <PropertyEditorDialog {...dialog} property={edited} />
      <ArchivePropertyDialog property={archived} onClose={() => setArchived(undefined)} />
    </SettingsTab>
  )
}

interface PropertyRowProps {
  property: Property
  canManage: boolean
  onEdit: () => void
  onArchive: () => void
}

/**
 * One table row with its menu. Editing and archiving are passed up because they need a dialog of
 * the tab, whereas restoring needs no confirmation and runs right here. Without `canManage` the
 * row has no menu at all.
 */
function PropertyRow({ property, canManage, onEdit, onArchive }: PropertyRowProps) {
  const { t } = useT('settings')
  const locale = useLocale()
  const report = useReportedChange()
  // `mutateAsync` returns a promise, which `mutate` doesn't, so the caller can learn of a failure.
  const { mutateAsync: update } = useUpdateProperty()
  const { id, name, type, archived, usage_count: count, updated_at: updatedAt } = property
  // The update is passed as a function, so that `report` starts it and can pair a failure with the
  // given text. Only the id and the `archived` flag are sent, which leaves name and options out of
  // the request.
  const restore = () =>
    void report(
      () => update({ id, archived: false }),
      t(($) => $.properties.save_failed),
    )
  // The menu offers either restoring or archiving, depending on the current state. Only archiving
  // is marked as destructive.
  return (
    <CatalogRow
      icon={<PropertyIcon property={property} />}
      name={
        <>
          <span className="truncate">{name}</span>
          {archived && <Badge variant="outline">{t(($) => $.properties.archived_badge)}</Badge>}
        </>
      }
      meta={
        <>
          <span>
            <PropertyTypeLabel type={type} />
          </span>
          <PropertyOptionChips property={property} />
          <span>{t(($) => $.properties.usage_count, { count })}</span>
          <span>{formatCatalogDate(updatedAt, locale)}</span>
        </>
      }
      menu={
        canManage && (
          <CatalogRowMenu label={t(($) => $.properties.actions.open, { name })}>
            <DropdownMenuItem onClick={onEdit}>
              <Pencil />
              {t(($) => $.properties.actions.edit)}
            </DropdownMenuItem>
            {archived ? (
              <DropdownMenuItem onClick={restore}>
                <ArchiveRestore />
                {t(($) => $.properties.actions.unarchive)}
              </DropdownMenuItem>
            ) : (
              <DropdownMenuItem variant="destructive" onClick={onArchive}>
                <Archive />
                {t(($) => $.properties.actions.archive)}
              </DropdownMenuItem>
            )}
          </CatalogRowMenu>
        )
      }
    />
  )
}

/**
 * Asks before a property is archived. It stays mounted while no property is chosen, which is why
 * the name has a fallback and `onConfirm` checks for a property first. The promise of the update
 * is returned to `Confirm` together with a text for failure. Closing goes through `onClose`, where
 * the tab clears its state and `open` becomes false.
 */
function ArchivePropertyDialog({ property, onClose }: { property: Property | undefined; onClose: () => void }) {
  const { t } = useT('settings')
  const { mutateAsync: update } = useUpdateProperty()
  return (
    <Confirm
      open={property !== undefined}
      onOpenChange={onClose}
      title={t(($) => $.properties.archive_dialog.title)}
      description={t(($) => $.properties.archive_dialog.description, { name: property?.name ?? '' })}
      cancelLabel={t(($) => $.properties.archive_dialog.cancel)}
      confirmLabel={t(($) => $.properties.archive_dialog.confirm)}
      destructive
      failure={t(($) => $.properties.archive_dialog.failed)}
      onConfirm={() => property && update({ id: property.id, archived: true })}
    />
  )
}
