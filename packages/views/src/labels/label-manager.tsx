import { labelListOptions } from '@quorvel/core/labels/label-queries.ts'
import type { LabelCatalog } from '@quorvel/core/labels/keys.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { WorkspaceLabel } from '@quorvel/core/types/issue.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DropdownMenuItem } from '@quorvel/ui/components/dropdown-menu.tsx'
import { useQuery } from '@tanstack/react-query'
import { Pencil, Plus, Tag, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { ColorDot } from '../appearance/color-dot.tsx'
import {
  CatalogBody,
  CatalogHeader,
  CatalogNoValue,
  CatalogRow,
  CatalogRowMenu,
  CatalogTable,
  CatalogToolbar,
} from '../settings/catalog/catalog-table.tsx'
import { formatCatalogDate } from '../settings/catalog/format-catalog-date.ts'
import { useRecordDialog } from '../settings/catalog/use-record-dialog.ts'
import { WindowedRows } from '../windowing/windowed-rows.tsx'
import { DeleteLabelDialog } from './delete-label-dialog.tsx'
import { LabelEditorDialog } from './label-editor-dialog.tsx'

const none: WorkspaceLabel[] = []

/** Manages the labels of issues or those of skills. */
export function LabelManager({ scope }: { scope: LabelCatalog }) {
  const { t } = useT('settings')
  const locale = useLocale()
  const query = useQuery(labelListOptions(useWorkspaceId(), scope))
  const { data: labels = none } = query
  const [search, setSearch] = useState('')
  const { openDialog, edited, dialog } = useRecordDialog(labels)
  const [deleted, setDeleted] = useState<WorkspaceLabel>()
  const words = search.trim().toLowerCase()
  const shown = labels.filter(({ name, description }) =>
    [name, description ?? ''].some((text) => text.toLowerCase().includes(words)),
  )
  return (
    <>
      <CatalogToolbar value={search} onChange={setSearch} placeholder={t(($) => $.labels.search_placeholder)}>
        <Button size="sm" className="ml-auto" onClick={() => openDialog()}>
          <Plus />
          {t(($) => $.labels.new_label)}
        </Button>
      </CatalogToolbar>
      <CatalogTable columns="minmax(11rem, 1fr) minmax(12rem, 1.4fr) 6rem 7rem">
        <CatalogHeader
          titles={(['name', 'description', 'usage', 'updated'] as const).map((key) => t(($) => $.labels.columns[key]))}
        />
        <CatalogBody
          query={query}
          isEmpty={shown.length === 0}
          icon={Tag}
          texts={{
            loading: t(($) => $.labels.loading),
            failed: t(($) => $.labels.load_failed),
            empty: search
              ? t(($) => $.labels.no_results)
              : t(($) => $.labels.empty, { scope: t(($) => $.labels.scopes[scope]) }),
          }}
        >
          <WindowedRows rows={shown} rowHeight={45} className="[&>*>:not(:last-child)]:border-b">
            {(label) => (
              <CatalogRow
                icon={<ColorDot color={label.color} />}
                name={<span className="truncate">{label.name}</span>}
                meta={
                  <>
                    {label.description ? <span className="truncate">{label.description}</span> : <CatalogNoValue />}
                    <span>{t(($) => $.labels.usage_count, { count: label.usage_count ?? 0 })}</span>
                    <span>{formatCatalogDate(label.updated_at, locale)}</span>
                  </>
                }
                menu={
                  <CatalogRowMenu label={t(($) => $.labels.actions.open, { name: label.name })}>
                    <DropdownMenuItem onClick={() => openDialog(label)}>
                      <Pencil />
                      {t(($) => $.labels.actions.edit)}
                    </DropdownMenuItem>
                    <DropdownMenuItem variant="destructive" onClick={() => setDeleted(label)}>
                      <Trash2 />
                      {t(($) => $.labels.actions.delete)}
                    </DropdownMenuItem>
                  </CatalogRowMenu>
                }
              />
            )}
          </WindowedRows>
        </CatalogBody>
      </CatalogTable>
      <LabelEditorDialog {...dialog} resourceType={scope} label={edited} />
      <DeleteLabelDialog label={deleted} onClose={() => setDeleted(undefined)} />
    </>
  )
}
