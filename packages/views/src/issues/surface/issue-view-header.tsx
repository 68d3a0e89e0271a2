import type { IssueView } from '@quorvel/core/api/endpoints/views.ts'
import { resetToSavedView } from '@quorvel/core/collections/issues/surface-view-stores.ts'
import { filteredBuiltinView } from '@quorvel/core/issue-views/builtin-views.ts'
import { useActiveIssueView } from '@quorvel/core/issue-views/use-active-issue-view.ts'
import {
  isIssueViewUndefined,
  issueViewDefinitionFromState,
  issueViewSeedDefinition,
} from '@quorvel/core/issue-views/view-definition.ts'
import { getActiveFilterCount } from '@quorvel/core/issues/filters/active-filter-count.ts'
import type { FilterDimension } from '@quorvel/core/issues/filters/dimensions.ts'
import type { IssueViewMode } from '@quorvel/core/issues/stores/view-state.ts'
import type { IssueSurfaceScope } from '@quorvel/core/issues/surface/query-plan.ts'
import { filtersWithin } from '@quorvel/core/issues/surface/table-query.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { WORKSPACE_SCOPE } from '@quorvel/core/paths/active-issue-view.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { ChevronDown } from 'lucide-react'
import { useEffect, useState } from 'react'
import { toast } from 'sonner'
import {
  CollectionCreateButton,
  CollectionFilterButton,
} from '../../layout/collection-list/collection-header-buttons.tsx'
import { CollectionPageHeader } from '../../layout/collection-list/collection-page-header.tsx'
import { IssueDisplayControls } from '../display/issue-display-controls.tsx'
import { FilterChipsBar } from '../filters/chips/filter-chips-bar.tsx'
import { useFilterChips } from '../filters/chips/use-filter-chips.tsx'
import { IssueFilterMenu } from '../filters/menu/issue-filter-menu.tsx'
import { useBuiltinViewLabel } from '../saved-views/builtin-view-names.ts'
import { DeleteViewDialog } from '../saved-views/delete-view-dialog.tsx'
import { useIssueViewEditStore, useIssueViewRenameStore } from '../saved-views/issue-view-requests.ts'
import { RefreshablePageIcon } from '../saved-views/refreshable-page-icon.tsx'
import { SaveSplitButton } from '../saved-views/save-split-button.tsx'
import { useIssueViewActions } from '../saved-views/use-issue-view-actions.ts'
import { useViewChanges } from '../saved-views/use-view-changes.ts'
import { ScopeSub } from '../saved-views/view-menu-items.tsx'
import { ViewNameInput } from '../saved-views/view-name-input.tsx'
import { ViewSetupBar } from '../saved-views/view-setup-bar.tsx'
import { ViewSwitcherItems } from '../saved-views/view-switcher-items.tsx'
import { useViewBaseline, useViewStore, useViewStoreApi } from './context/view-store.tsx'
import type { IssuePageContext } from './issue-surface-content.tsx'
import { scopeVariantOf, viewScopeOf, viewVariantsOf } from '../saved-views/view-scope.ts'
import { SurfaceWorkingChip } from './surface-working-chip.tsx'

/** A choice of whose issues the page lists. While a saved view is open, the choice belongs to that view. */
export interface PageScopeChoice {
  label: string
  value: string
  /** The options. The first one lists all issues. */
  options: readonly { value: string; label: string }[]
  onChange: (value: string) => void
}

interface IssueViewHeaderProps extends Pick<IssuePageContext, 'controller' | 'canCreate'> {
  /** The title while no saved view is open. */
  title: string
  scope: IssueSurfaceScope
  modes: readonly IssueViewMode[]
  pageScope?: PageScopeChoice
}

/** The filters that aren't offered on a page, because its scope already determines them. */
const hiddenFieldsOf: Partial<Record<IssueSurfaceScope['type'], readonly FilterDimension[]>> = {
  project: ['project'],
  my: ['relation'],
}
const noFields: readonly FilterDimension[] = []

/** The header of every issue page: title, saved views, filters and display options. */
export function IssueViewHeader({ controller, canCreate, title, scope, modes, pageScope }: IssueViewHeaderProps) {
  const { t } = useT('issues')
  const { t: ofLayout } = useT('layout')
  const store = useViewStoreApi()
  const baseline = useViewBaseline()
  const builtinLabel = useBuiltinViewLabel()
  const viewScope = viewScopeOf(scope) ?? WORKSPACE_SCOPE
  const { activeView, views, missing, setActive } = useActiveIssueView(useWorkspaceId(), viewScope)
  const actions = useIssueViewActions()
  const [deleting, setDeleting] = useState<IssueView | null>(null)
  const [isFilterOpen, setFilterOpen] = useState(false)
  useEffect(() => {
    if (!missing) return
    setActive(null)
    toast.info(t(($) => $.views.toast_missing))
  }, [missing, setActive, t])

  const isRequested = useIssueViewEditStore(({ viewId }) => viewId !== null && viewId === activeView?.id)
  useEffect(() => {
    if (!isRequested) return
    setFilterOpen(true)
    useIssueViewEditStore.getState().stop()
  }, [isRequested])

  const savedView = activeView && !filteredBuiltinView(activeView.id) ? activeView : null
  const changes = useViewChanges(savedView)
  const canSave = savedView !== null && actions.canManage(savedView)
  const isNew = canSave && isIssueViewUndefined(savedView)
  const offersSave = canSave && changes.isChanged && !isNew
  const isRenaming = useIssueViewRenameStore(
    ({ target }) => target !== null && target.surface === 'header' && target.viewId === savedView?.id,
  )
  const name = (activeView && (builtinLabel(activeView.id) ?? activeView.name)) || title

  const hiddenFields = hiddenFieldsOf[scope.type] ?? noFields
  const kind = scope.type === 'my' || scope.type === 'project' ? scope.type : 'workspace'
  const variants = viewVariantsOf(scope)
  const viewScopeChoice = pageScope &&
    savedView && {
      ...pageScope,
      value: variants.find((variant) => variant === savedView.scope_variant) ?? 'all',
      options: pageScope.options.filter(({ value }) => variants.includes(value)),
      onChange: (value: string) => void actions.setScopeVariant(savedView, value === 'all' ? null : value),
      disabled: !canSave,
    }
  const scopeChoice = activeView ? viewScopeChoice : pageScope
  const isNarrowed = scopeChoice ? scopeChoice.value !== scopeChoice.options[0]?.value : false
  const filterCount =
    useViewStore((state) => getActiveFilterCount(filtersWithin(state, { kind }), baseline)) + (isNarrowed ? 1 : 0)
  const dateFilter = useViewStore((state) => state.dateFilter)
  const setDateFilter = useViewStore((state) => state.setDateFilter)

  const currentDefinition = () => issueViewDefinitionFromState(store.getState())
  const create = (definition: ReturnType<typeof currentDefinition>, scopeVariant: string | null) =>
    actions.create({ scope: viewScope, scopeVariant, definition, renameIn: 'header' })
  const saveAsNew = async () => {
    const isCreated = await create(currentDefinition(), activeView ? activeView.scope_variant : scopeVariantOf(scope))
    if (!isCreated) return
    // The filters now belong to the new view. The page that they were chosen on is left without them.
    if (savedView) resetToSavedView(savedView)
    else store.getState().clearFilters(baseline)
  }
  const save = () => savedView && void actions.save(savedView, currentDefinition())

  const { viewMode, openCreateIssue, surfaceIssues, tableFacetCounts, setActiveTableFacet } = controller
  // The Gantt chart loads all issues before filtering, so it can count them here. For all other views, the server
  // counts.
  const countsHere = viewMode === 'gantt'
  const counting = countsHere
    ? { scopedIssues: surfaceIssues }
    : { facetCountsExact: false, tableFacetCounts, onTableFacetChange: setActiveTableFacet }
  const filterMenu = (
    <IssueFilterMenu
      trigger={<CollectionFilterButton count={filterCount} hasTooltip={false} />}
      tooltip={ofLayout(($) => $.collection.filter)}
      summaryTitle={name}
      align="start"
      freezeAnchor
      open={isFilterOpen}
      onOpenChange={setFilterOpen}
      dateFilter={dateFilter}
      onDateFilterChange={setDateFilter}
      viewBaseline={baseline}
      hiddenFields={hiddenFields}
      modifiedKeys={changes.modifiedKeys}
      leadingSections={scopeChoice && <ScopeSub {...scopeChoice} active={isNarrowed} />}
      {...counting}
    />
  )

  return (
    <>
      <CollectionPageHeader
        title={name}
        titleField={
          isRenaming &&
          savedView && (
            <ViewNameInput
              key={savedView.id}
              initial={savedView.name}
              className="w-56"
              onCommit={(typed) => void actions.rename(savedView, typed)}
              onDone={() => useIssueViewRenameStore.getState().stop()}
            />
          )
        }
        menuIcon={
          <RefreshablePageIcon refreshing={controller.isRefreshing}>
            <ChevronDown size={14} className="text-muted-foreground" />
          </RefreshablePageIcon>
        }
        menu={
          <ViewSwitcherItems
            title={title}
            scope={viewScope}
            views={views}
            activeView={activeView}
            actions={actions}
            onSelect={setActive}
            // Starts without the page's scope, which couldn't be seen or changed in the new view.
            onCreate={() => void create(issueViewSeedDefinition({}), null)}
            onDelete={setDeleting}
          />
        }
        tools={!isNew && filterMenu}
        actions={
          <>
            <SurfaceWorkingChip query={controller.tableQuerySpec} />
            {offersSave && (
              <SaveSplitButton
                viewName={savedView.name}
                shared={savedView.visibility === 'workspace'}
                onSave={save}
                onSaveAsNew={() => void saveAsNew()}
              />
            )}
            {savedView && !canSave && changes.isChanged && (
              <Button variant="outline" size="sm" onClick={() => void saveAsNew()}>
                {t(($) => $.views.save_as_new)}
              </Button>
            )}
            {/* Comes after the save buttons, because these appear while its panel is open and would move it. */}
            <IssueDisplayControls modes={modes} hideFilter iconOnly />
            {canCreate && (
              <CollectionCreateButton
                label={t(($) => $.views.new_issue)}
                // Only one button in the header should have the solid style.
                variant={offersSave ? 'outline' : 'default'}
                onClick={() => openCreateIssue()}
              />
            )}
          </>
        }
      />
      {isNew ? (
        <NewViewBar filterMenu={filterMenu} dirty={changes.isChanged} onSave={save} />
      ) : (
        <FilterChipsBar
          dateFilter={dateFilter}
          onDateFilterChange={setDateFilter}
          viewBaseline={baseline}
          hiddenKeys={hiddenFields}
          onSave={savedView ? undefined : () => void saveAsNew()}
        />
      )}
      <DeleteViewDialog
        view={deleting}
        onOpenChange={(open) => !open && setDeleting(null)}
        onConfirm={actions.remove}
      />
    </>
  )
}

function NewViewBar(props: Pick<Parameters<typeof ViewSetupBar>[0], 'filterMenu' | 'dirty' | 'onSave'>) {
  const dateFilter = useViewStore((state) => state.dateFilter)
  const setDateFilter = useViewStore((state) => state.setDateFilter)
  const { chips, clearAll } = useFilterChips(dateFilter, setDateFilter)
  return <ViewSetupBar {...props} chips={chips} onClear={clearAll} />
}
