import { labelListOptions } from '@quorvel/core/labels/label-queries.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { usageOf, type SkillRow } from '@quorvel/core/skills/skill-list.ts'
import type { SkillListFilters } from '@quorvel/core/skills/skill-view-store.ts'
import { Input } from '@quorvel/ui/components/input.tsx'
import { stopMenuSearchKeys } from '@quorvel/ui/lib/menu-search-keys.ts'
import { useQuery } from '@tanstack/react-query'
import { Activity, Bot, Download, Tag, UserPen } from 'lucide-react'
import { useState } from 'react'
import { ActorWithName } from '../../actors/actor-with-name.tsx'
import { LabelChip } from '../../labels/label-chip.tsx'
import { CollectionFilterMenu } from '../../layout/collection-list/collection-filter-menu.tsx'
import { OriginIcon, useOriginTypeLabel } from '../skill-origin.tsx'

const ORIGIN_TYPES = ['manual', 'runtime_local', 'clawhub', 'skills_sh', 'github', 'skillhub']

interface SkillFilterMenuProps {
  filters: SkillListFilters
  onToggleFilter: (dimension: keyof SkillListFilters, value: string) => void
  /** The skills in the current scope, before search and filters are applied. */
  rows: readonly SkillRow[]
}

interface Counted {
  name: string
  count: number
}

/** Counts the rows for each filter value. The values are in the order in which they first occur. */
function countRows(rows: readonly SkillRow[]) {
  const counts = {
    usage: new Map<string, Counted>(),
    origins: new Map<string, Counted>(),
    agents: new Map<string, Counted>(),
    creators: new Map<string, Counted>(),
    labels: new Map<string, Counted>(),
  }
  const add = (dimension: keyof typeof counts, value: string, name = value) => {
    const held = counts[dimension].get(value)
    if (held) held.count += 1
    else counts[dimension].set(value, { name, count: 1 })
  }
  for (const row of rows) {
    add('usage', usageOf(row))
    add('origins', row.originType)
    for (const { id, name } of row.agents) add('agents', id, name)
    if (row.creator) add('creators', row.creator.user_id, row.creator.name)
    for (const { id } of row.skill.labels) add('labels', id)
  }
  return counts
}

const actorOptions = (type: 'agent' | 'member', counts: ReadonlyMap<string, Counted>) =>
  [...counts].map(([value, { name, count }]) => ({
    value,
    count,
    label: <ActorWithName type={type} id={value} name={name} />,
  }))

export function SkillFilterMenu({ filters, onToggleFilter, rows }: SkillFilterMenuProps) {
  const { t } = useT('skills')
  const labelOf = useOriginTypeLabel()
  const { data: labels = [] } = useQuery(labelListOptions(useWorkspaceId(), 'skill'))
  const [labelSearch, setLabelSearch] = useState('')
  const wanted = labelSearch.trim().toLowerCase()
  return (
    <CollectionFilterMenu
      filters={filters}
      onToggleFilter={onToggleFilter}
      sections={() => {
        const counts = countRows(rows)
        return [
          {
            dimension: 'usage',
            icon: Activity,
            label: t(($) => $.toolbar.section_usage),
            options: (['used', 'unused'] as const).map((value) => ({
              value,
              label: t(($) => $.page.scopes[value].label),
              count: counts.usage.get(value)?.count ?? 0,
            })),
          },
          {
            dimension: 'origins',
            icon: Download,
            label: t(($) => $.table.source),
            options: ORIGIN_TYPES.filter((type) => counts.origins.has(type)).map((type) => ({
              value: type,
              count: counts.origins.get(type)?.count,
              label: (
                <>
                  <OriginIcon type={type} className="size-4" />
                  {labelOf(type)}
                </>
              ),
            })),
          },
          {
            dimension: 'agents',
            icon: Bot,
            label: t(($) => $.table.used_by),
            options: actorOptions('agent', counts.agents),
          },
          {
            dimension: 'creators',
            icon: UserPen,
            label: t(($) => $.table.created_by),
            options: actorOptions('member', counts.creators),
          },
          {
            dimension: 'labels',
            icon: Tag,
            label: t(($) => $.toolbar.section_labels),
            header: (
              <Input
                // oxlint-disable-next-line jsx-a11y/no-autofocus -- the submenu was opened to search it
                autoFocus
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
            options: labels
              .filter(({ name }) => name.toLowerCase().includes(wanted))
              .map((label) => ({
                value: label.id,
                count: counts.labels.get(label.id)?.count,
                label: <LabelChip label={label} />,
              })),
          },
        ]
      }}
    />
  )
}
