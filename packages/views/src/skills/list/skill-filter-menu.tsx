/*
 * Describes the filter sections of the skill list to the shared filter menu. For each section,
 * `valuesOf` tells which values a row has in that dimension. The choices come either from a fixed
 * or loaded `options` list or, for agents and creators, from the rows themselves through
 * `optionOf`. The chosen filters belong to the caller; the state kept here is the text of the
 * label search.
 */
import { labelListOptions } from '@quorvel/core/labels/label-queries.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { usageOf, type SkillRow } from '@quorvel/core/skills/skill-list.ts'
import type { SkillListFilters } from '@quorvel/core/skills/skill-view-store.ts'
import { Input } from '@quorvel/ui/components/input.tsx'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { stopMenuSearchKeys } from '@quorvel/ui/lib/menu-search-keys.ts'
import { useQuery } from '@tanstack/react-query'
import { Activity, Bot, Download, Tag, UserPen } from 'lucide-react'
import { useState } from 'react'
import { actorOption } from '../../actors/actor-with-name.tsx'
import { LabelChip } from '../../labels/label-chip.tsx'
import { CollectionFilterMenu } from '../../layout/collection-list/collection-filter-menu.tsx'
import { OriginIcon, useOriginTypeLabel } from '../skill-origin.tsx'

/**
 * The order here is the order in which the origins are passed to the menu. A type that isn't
 * listed gets no option from this section, even if a row has it.
 */
const ORIGIN_TYPES = ['manual', 'runtime_local', 'clawhub', 'skills_sh', 'github', 'skillhub']

interface SkillFilterMenuProps {
  filters: SkillListFilters
  /**
   * Takes the dimension and a single value, so a section with several checked values changes them
   * one at a time.
   */
  onToggleFilter: (dimension: keyof SkillListFilters, value: string) => void
  /** The skills in the current scope, before search and filters are applied. */
  rows: readonly SkillRow[]
}

export function SkillFilterMenu({ filters, onToggleFilter, rows }: SkillFilterMenuProps) {
  const { t } = useT('skills')
  const originLabel = useOriginTypeLabel()
  // Labels are loaded per workspace and for skills. Until they arrive the list is empty, and the
  // section has no options.
  const { data: labels = [] } = useQuery(labelListOptions(useWorkspaceId(), 'skill'))
  const [labelSearch, setLabelSearch] = useState('')
  // Makes the search ignore case and outer spaces: " Rev " becomes "rev" and finds "Review". With
  // nothing typed, every label passes the filter below.
  const wanted = labelSearch.trim().toLowerCase()
  return (
    <CollectionFilterMenu
      filters={filters}
      onToggleFilter={onToggleFilter}
      rows={rows}
      sections={[
        {
          dimension: 'usage',
          icon: Activity,
          label: t(($) => $.toolbar.section_usage),
          // Puts the single value in an array, because a row can have several values in other
          // dimensions, such as agents or labels.
          valuesOf: (row) => [usageOf(row)],
          options: (['used', 'unused'] as const).map((value) => ({
            value,
            label: t(($) => $.page.scopes[value].label),
          })),
        },
        {
          dimension: 'origins',
          icon: Download,
          label: t(($) => $.table.source),
          valuesOf: ({ originType }) => [originType],
          options: ORIGIN_TYPES.map((type) => ({
            value: type,
            label: (
              <>
                <OriginIcon type={type} className="size-4" />
                {originLabel(type)}
              </>
            ),
          })),
          unused: 'hidden',
        },
        {
          dimension: 'agents',
          icon: Bot,
          label: t(($) => $.table.used_by),
          // A skill used by three agents yields three ids, so it counts for each of them. A skill
          // without agents yields none.
          valuesOf: ({ agents }) => agents.map(({ id }) => id),
          // Builds the option from a row that has this agent, because the name is found in that
          // row's `agents`. The id alone wouldn't be enough for a label.
          optionOf: (agentId, { agents }) =>
            actorOption('agent', agentId, agents.find(({ id }) => id === agentId)?.name),
        },
        {
          dimension: 'creators',
          icon: UserPen,
          label: t(($) => $.table.created_by),
          // The creator can be missing from a row, in which case the value is undefined instead of
          // an id.
          valuesOf: ({ creator }) => [creator?.user_id],
          optionOf: (userId, { creator }) => actorOption('member', userId, creator?.name),
        },
        {
          dimension: 'labels',
          icon: Tag,
          label: t(($) => $.toolbar.section_labels),
          search: (
            <Input
              ref={focusOnMount}
              value={labelSearch}
              aria-label={t(($) => $.toolbar.filter_search_placeholder)}
              placeholder={t(($) => $.toolbar.filter_search_placeholder)}
              className="mb-1 h-(--button-height-sm) text-label font-normal"
              onChange={(event) => setLabelSearch(event.target.value)}
              onKeyDown={stopMenuSearchKeys}
            />
          ),
          empty: (
            <p className="px-2 py-1.5 text-label font-normal text-muted-foreground">
              {labelSearch ? t(($) => $.toolbar.no_results) : t(($) => $.toolbar.no_labels)}
            </p>
          ),
          // Uses label ids, which must be the same ids as the `value` of the options below. The
          // search narrows those options, not the values of the rows.
          valuesOf: ({ skill }) => skill.labels.map(({ id }) => id),
          options: labels
            .filter(({ name }) => name.toLowerCase().includes(wanted))
            .map((label) => ({ value: label.id, label: <LabelChip label={label} /> })),
          unused: 'uncounted',
        },
      ]}
    />
  )
}
