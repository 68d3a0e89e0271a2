import type { AppCatalogEntry } from '@quorvel/core/api/endpoints/connected-apps.ts'
import { knownCategory, normalizeCategory, type AppCategory } from '@quorvel/core/connected-apps/categories.ts'
import { capitalized } from '@quorvel/core/lib/capitalized.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useMemo } from 'react'

export interface AppCategoryGroup {
  /** The id of a known category, "other", or "name:" followed by the normalised name. */
  key: string
  known: AppCategory | 'other' | undefined
  /** The name in the catalog. It is displayed if the category has no translation. */
  name: string
  slugs: string[]
}

/** Categories that are always listed. */
const CURATED: ReadonlySet<string | undefined> = new Set<AppCategory>([
  'productivity',
  'collaboration',
  'developer_tools',
  'crm',
  'documents',
  'scheduling',
  'email',
  'design',
  'data_analytics',
  'finance',
  'marketing_social',
  'sales_support',
])
/** Categories with fewer apps are merged into "other". */
const MIN_LISTED_CATEGORY = 4

function groupOf(entry: AppCatalogEntry | undefined): Omit<AppCategoryGroup, 'slugs'> {
  const known = knownCategory(entry)
  if (known) return { key: known, known, name: '' }
  const name = entry?.category.trim() ?? ''
  return name ? { key: `name:${normalizeCategory(name)}`, known: undefined, name } : other
}
const other = { key: 'other', known: 'other', name: '' } as const

/** Sorts apps into the categories of the directory's navigation, the largest first and "other" at the end. */
export function groupAppsByCategory(apps: readonly { slug: string; entry: AppCatalogEntry | undefined }[]): {
  groups: AppCategoryGroup[]
  categoryOf: Map<string, string>
} {
  const all = new Map<string, AppCategoryGroup>()
  const addTo = (group: Omit<AppCategoryGroup, 'slugs'>, slugs: readonly string[]) => {
    const held = all.get(group.key)
    if (held) held.slugs.push(...slugs)
    else all.set(group.key, { ...group, slugs: [...slugs] })
  }
  for (const { slug, entry } of apps) addTo(groupOf(entry), [slug])
  for (const [key, { known, slugs }] of Array.from(all)) {
    if (key === other.key || CURATED.has(known) || slugs.length >= MIN_LISTED_CATEGORY) continue
    all.delete(key)
    addTo(other, slugs)
  }
  const { compare } = new Intl.Collator()
  const isOther = ({ key }: AppCategoryGroup) => Number(key === other.key)
  const groups = [...all.values()].toSorted(
    (one, next) => isOther(one) - isOther(next) || next.slugs.length - one.slugs.length || compare(one.key, next.key),
  )
  return { groups, categoryOf: new Map(groups.flatMap(({ key, slugs }) => slugs.map((slug) => [slug, key]))) }
}

const LOWERCASE_WORDS = new Set('a an and as at by for from in of on or the to with'.split(' '))
const UPPERCASE_WORDS = new Set('ai api b2b cms crm erp hr iot it lms ml ocr pdf pr seo sms ui ux vpn'.split(' '))

/**
 * Formats a category's name: "crm and e-mail" becomes "CRM and E-mail". Words that already contain a capital letter
 * aren't changed.
 */
export const formatCategoryName = (name: string): string =>
  name
    .trim()
    .split(/\s+/)
    .map((word, index) => {
      if (word !== word.toLowerCase() || (index > 0 && LOWERCASE_WORDS.has(word))) return word
      const pieces = word.split(/([-/])/).map((piece) => (UPPERCASE_WORDS.has(piece) ? piece.toUpperCase() : piece))
      return capitalized(pieces.join(''))
    })
    .join(' ')

/** Returns a function that translates the names of categories. */
export function useAppCategoryLabel() {
  const { t } = useT('settings')
  return useMemo(() => {
    const labelOf = (known: string) => t(($) => $.connected_apps.hub.categories[known])
    return {
      group: ({ known, name }: Pick<AppCategoryGroup, 'known' | 'name'>): string =>
        known ? labelOf(known) : formatCategoryName(name),
      entry: (entry: Pick<AppCatalogEntry, 'category'> | undefined): string | undefined => {
        const known = knownCategory(entry)
        return known ? labelOf(known) : formatCategoryName(entry?.category ?? '') || undefined
      },
    }
  }, [t])
}
