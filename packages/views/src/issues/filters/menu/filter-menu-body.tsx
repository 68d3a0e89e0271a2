/*
 * Draws the open filter menu and holds what matters only while it is open: the search text, which
 * filters were active at the start, and which submenu is open. Sections and chips come from
 * separate hooks and are matched by key. Without a search, the menu lists active filters before
 * the others; with one, it shows matching sections and single values. Filters are changed in the
 * view store, dates through the caller's callback, and the open submenu reports which counts it
 * needs.
 */
import { getActiveFilterCount, isValueFixed } from '@quorvel/core/issues/filters/active-filter-count.ts'
import { type FilterDimension, simpleFieldValues } from '@quorvel/core/issues/filters/dimensions.ts'
import { countIssues, countsFromFacets, type IssueFilterCounts } from '@quorvel/core/issues/filters/filter-counts.ts'
import { propertyFilterField } from '@quorvel/core/issues/filters/filter-tree.ts'
import type { IssueViewBaseline } from '@quorvel/core/issues/filters/view-baseline.ts'
import type { IssueDateFilter } from '@quorvel/core/issues/stores/view-state.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { IssueTableFacets } from '@quorvel/core/types/issue-table.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import {
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { stopMenuSearchKeys } from '@quorvel/ui/lib/menu-search-keys.ts'
import { ListTree, RotateCcw, Search } from 'lucide-react'
import { useEffect, useMemo, useRef, useState, type ReactNode } from 'react'
import { useViewStore, useViewStoreApi } from '../../surface/context/view-store.tsx'
import type { TableFacet } from '../../surface/controller/issue-surface-controller.ts'
import { FilterOperator } from '../chips/filter-operator.tsx'
import { useFilterChips, useFilterFields } from '../chips/use-filter-chips.tsx'
import { FILTER_FIELD_ICON, useFilterFieldLabels } from '../filter-fields.tsx'
import { toggleSimpleFilterValue } from '../toggle-simple-filter-value.ts'
import { type FilterOption, useFilterValueCatalog } from '../use-filter-value-catalog.tsx'
import { FilterItem, ValueContent } from '../value-list.tsx'
import { FilterSection, type FilterSectionConfig } from './filter-section.tsx'
import { matchesFilterQuery } from './matches-filter-query.ts'
import { useFilterSections } from './use-filter-sections.tsx'

/**
 * Shared by all renders. A new empty array each time would make `useIssueCounts` count again.
 */
const noIssues: readonly Issue[] = []
/**
 * Applies to the values of all fields together.
 */
const MAX_HITS = 50

export interface FilterMenuContentProps {
  /** The page's issues before filtering. They are used for counting unless the server provides the counts. */
  scopedIssues?: readonly Issue[]
  /** Set to false if `scopedIssues` is incomplete, because counts would be wrong. */
  facetCountsExact?: boolean
  /**
   * If set, these counts are used and `scopedIssues` isn't counted.
   */
  tableFacetCounts?: IssueTableFacets | undefined
  /** Called with the counts that the open submenu needs. */
  onTableFacetChange?: ((facet: TableFacet | null) => void) | undefined
  dateFilter?: IssueDateFilter | null
  /**
   * Without it, the date filter can't be changed here, so it gets no chip and doesn't count as
   * active.
   */
  onDateFilterChange?: (filter: IssueDateFilter | null) => void
  viewBaseline?: IssueViewBaseline | null
  /** Items before the filters. */
  leadingSections?: ReactNode
  /**
   * Affects only the chip. Which sections and search results there are depends on `dimensions`.
   */
  showRelation?: boolean
  /** Keys of the filters that differ from the saved view. */
  modifiedKeys?: ReadonlySet<string>
}

/**
 * Going through all issues can take long, so it is repeated only if the issues or the facets
 * change, not at each keystroke in the search field.
 */
export const useIssueCounts = (issues: readonly Issue[], facets?: IssueTableFacets): IssueFilterCounts =>
  useMemo(() => (facets ? countsFromFacets(facets) : countIssues(issues)), [issues, facets])

/** Returns the chips of the filters that the menu offers. */
export function useShownChips({
  dateFilter,
  onDateFilterChange,
  viewBaseline,
  showRelation = true,
}: Pick<FilterMenuContentProps, 'dateFilter' | 'onDateFilterChange' | 'viewBaseline' | 'showRelation'>) {
  // A date is passed on only together with its callback, since a chip without one couldn't be
  // removed.
  const { chips, clearAll } = useFilterChips(onDateFilterChange ? dateFilter : null, onDateFilterChange, viewBaseline)
  return { chips: chips.filter(({ key }) => showRelation || key !== 'relation'), clearAll }
}

interface FilterMenuBodyProps extends FilterMenuContentProps {
  dimensions: readonly FilterDimension[]
  onEnterAdvanced: () => void
}

/** The content of the open menu: a search field, and a submenu for each field. */
export function FilterMenuBody(props: FilterMenuBodyProps) {
  const { dimensions, onTableFacetChange, onDateFilterChange, onEnterAdvanced, leadingSections } = props
  const { scopedIssues = noIssues, facetCountsExact = true, tableFacetCounts } = props
  const { viewBaseline: baseline = null, dateFilter = null, modifiedKeys } = props
  const { t } = useT('issues')
  const store = useViewStoreApi()
  // If the issues are incomplete, an empty list takes their place, so that no partial numbers are
  // counted. Counts from the server are still used.
  const counts = useIssueCounts(facetCountsExact ? scopedIssues : noIssues, tableFacetCounts)
  const sections = useFilterSections({ dimensions, counts, baseline, dateFilter, onDateFilterChange })
  const { chips, clearAll } = useShownChips(props)
  // The order of the sections is fixed while the menu is open, even if filters are added or removed.
  const [activeKeys] = useState(() => new Set(chips.map(({ key }) => key)))
  const [search, setSearch] = useState('')
  // Spaces alone don't count as a search, so the normal menu stays.
  const query = search.trim().toLowerCase()
  const filters = useFilterFields()
  const known = new Set(sections.map(({ key }) => key))
  // Decides whether the reset item is shown. Filters that the menu doesn't offer are taken out
  // first: relations without their dimension, properties without a section, and a date without a
  // callback. Otherwise the item could appear although no filter can be seen here.
  const count = getActiveFilterCount(
    {
      ...filters,
      ...(!dimensions.includes('relation') && { relationFilters: [] }),
      propertyFilters: Object.fromEntries(
        Object.entries(filters.propertyFilters).filter(([id]) => known.has(propertyFilterField(id))),
      ),
      dateFilter: onDateFilterChange ? dateFilter : null,
    },
    baseline,
  )
  const field = useRef<HTMLInputElement>(null)
  // Runs only when the menu opens, so that later renders don't take the focus from a submenu.
  // `preventScroll` keeps the page where it is.
  useEffect(() => field.current?.focus({ preventScroll: true }), [])

  // A ref, because nothing drawn depends on it and the callbacks need its newest value at once.
  // Suppose status is open and label opens: the ref becomes label, and when status then reports
  // that it has closed, it no longer matches and is ignored. Otherwise null would be sent, and the
  // counts for label would be lost.
  const openSection = useRef<string>(undefined)
  // Used for the normal lists and for the search results, so a section behaves the same in both.
  const draw = (section: FilterSectionConfig) => (
    <FilterSection
      key={section.key}
      section={section}
      chip={chips.find(({ key }) => key === section.key)}
      modified={modifiedKeys?.has(section.key) ?? false}
      onOpenChange={(isOpen) => {
        // The next submenu can open before the last one closes.
        if (!isOpen && openSection.current !== section.key) return
        openSection.current = isOpen ? section.key : undefined
        // Sends null also when a section without a facet opens, so that the page doesn't keep the
        // facet of the previous one.
        onTableFacetChange?.((isOpen && section.facet) || null)
      }}
    />
  )

  // Keeps the order of `sections`, not that of the chips. An active key without a section is
  // skipped.
  const active = sections.filter(({ key }) => activeKeys.has(key))
  const placeholder = t(($) => $.filters.search_placeholder)
  return (
    <>
      <div className="flex flex-none items-center gap-2 border-b border-border px-3">
        <Search size={14} aria-hidden className="flex-none text-muted-foreground" />
        <input
          ref={field}
          type="text"
          value={search}
          placeholder={placeholder}
          aria-label={placeholder}
          autoComplete="off"
          spellCheck={false}
          className="h-9 min-w-0 flex-1 bg-transparent text-body outline-none"
          onChange={(event) => setSearch(event.target.value)}
          onKeyDown={stopMenuSearchKeys}
        />
      </div>
      <div className="max-h-[min(70vh,36rem)] min-h-0 overflow-y-auto overscroll-contain p-1 focus-inset">
        {query ? (
          <SearchResults
            query={query}
            sections={sections.filter(({ label, searchText }) => matchesFilterQuery(searchText ?? label, query))}
            draw={draw}
            dimensions={dimensions}
            baseline={baseline}
          />
        ) : (
          <>
            {leadingSections && (
              <>
                {leadingSections}
                <DropdownMenuSeparator />
              </>
            )}
            {active.length > 0 && (
              <>
                <DropdownMenuGroup>
                  <DropdownMenuLabel>{t(($) => $.filters.active_section)}</DropdownMenuLabel>
                  {active.map(draw)}
                </DropdownMenuGroup>
                <DropdownMenuSeparator />
              </>
            )}
            {sections.filter(({ key }) => !activeKeys.has(key)).map(draw)}
            <DropdownMenuSeparator />
            <DropdownMenuItem
              onClick={() => {
                // The store switches first, so the parent's handler runs after the change.
                store.getState().enterAdvancedFilter()
                onEnterAdvanced()
              }}
            >
              <ListTree />
              {t(($) => $.filters.advanced_switch)}
            </DropdownMenuItem>
            {count > 0 && (
              <DropdownMenuItem onClick={clearAll}>
                <RotateCcw />
                {t(($) => $.filters.reset)}
              </DropdownMenuItem>
            )}
          </>
        )}
      </div>
    </>
  )
}

interface SearchResultsProps {
  /**
   * Trimmed, in lower case and never empty.
   */
  query: string
  /** The filters whose own name matches the search, such as "Assignee". */
  sections: readonly FilterSectionConfig[]
  draw: (section: FilterSectionConfig) => ReactNode
  dimensions: readonly FilterDimension[]
  baseline: IssueViewBaseline | null
}

/** The fields and values that match the search. People, projects and labels are loaded only for this. */
function SearchResults({ query, sections, draw, dimensions, baseline }: SearchResultsProps) {
  const { t } = useT('issues')
  // This component is mounted only during a search, so `true` takes effect with the first
  // character typed and not when the menu opens.
  const optionsOf = useFilterValueCatalog(true)
  // Filled in the order of `dimensions` up to the limit. If the first field alone has 50 matches,
  // later fields add none, though their sections can still be found by name.
  const hits: { dimension: FilterDimension; option: FilterOption }[] = []
  for (const dimension of dimensions)
    for (const option of optionsOf(dimension))
      if (hits.length < MAX_HITS && matchesFilterQuery(option.label, query)) hits.push({ dimension, option })

  if (sections.length === 0 && hits.length === 0)
    return (
      <p className="px-2 py-3 text-center text-label font-normal text-muted-foreground">
        {t(($) => $.filters.no_results)}
      </p>
    )
  return (
    <>
      {sections.length > 0 && (
        <DropdownMenuGroup>
          <DropdownMenuLabel>{t(($) => $.filters.search_fields)}</DropdownMenuLabel>
          {sections.map(draw)}
        </DropdownMenuGroup>
      )}
      {sections.length > 0 && hits.length > 0 && <DropdownMenuSeparator />}
      {hits.length > 0 && (
        <DropdownMenuGroup>
          <DropdownMenuLabel>{t(($) => $.filters.search_values)}</DropdownMenuLabel>
          {hits.map((hit) => (
            <ValueHit key={`${hit.dimension}:${hit.option.value}`} {...hit} baseline={baseline} />
          ))}
        </DropdownMenuGroup>
      )}
    </>
  )
}

interface ValueHitProps {
  dimension: FilterDimension
  option: FilterOption
  baseline: IssueViewBaseline | null
}

/**
 * One value as a search result, which can be switched on or off without opening its submenu. It
 * shows the field and the operator, because values of different fields stand in one list and a
 * click on a negated field excludes the value.
 */
function ValueHit({ dimension, option, baseline }: ValueHitProps) {
  const { t } = useT('issues')
  const store = useViewStoreApi()
  const label = useFilterFieldLabels()[dimension]
  // Both selectors return a boolean, so a change in the store redraws this row only if its own
  // state or operator changes.
  const isChecked = useViewStore((state) => simpleFieldValues(state, dimension).includes(option.value))
  const negated = useViewStore((state) => state.negatedFilters.includes(dimension))
  // A value that belongs to the baseline can't be switched off here. The row is disabled, and its
  // title tells why.
  const isFixed = isValueFixed(baseline, dimension, option.value)
  const Icon = FILTER_FIELD_ICON[dimension]
  return (
    <FilterItem
      value={{
        ...option,
        content: (
          <>
            <Icon className="size-4 text-muted-foreground" />
            <span className="flex-none text-muted-foreground">{label}</span>
            <FilterOperator negated={negated} />
            <ValueContent {...option} />
          </>
        ),
      }}
      checked={isChecked}
      disabled={isFixed}
      title={isFixed ? t(($) => $.filters.in_view) : undefined}
      onToggle={() => toggleSimpleFilterValue(store.getState(), dimension, option.value)}
    />
  )
}
