import type { MentionType } from '../../schema/attributes.ts'

/** An item of the mention menu. When it is accepted, `id`, `label` and `type` become the attributes of the mention. */
export interface MentionItem {
  /** For a member this is the user's id. "all" mentions the whole workspace. */
  id: string
  /** A name, title or issue identifier. */
  label: string
  type: MentionType
  group?: 'current' | 'recent' | 'search'
  /** The title of an issue, or the description of a project. */
  description?: string
  status?: string
  statusCategory?: string
  icon?: string | null
  projectStatus?: string
  projectArchived?: boolean
  /** The code of the reason why the item can't be selected. */
  disabledReason?: string
}

export type MentionMode = 'default' | 'context'

export interface MentionOptions {
  mode: MentionMode
  getContextItems: () => readonly MentionItem[]
  hideGuests: boolean
  hideSquads: boolean
}

/** A unique key for an item. */
export const mentionItemKey = ({ type, id }: Pick<MentionItem, 'type' | 'id'>): string => `${type}:${id}`

/** Merges lists without duplicates. Each item keeps its first position. */
export function mergeMentionItems(...lists: (readonly MentionItem[])[]): MentionItem[] {
  const merged = new Map<string, MentionItem>()
  for (const item of lists.flat()) {
    const key = mentionItemKey(item)
    if (!merged.has(key)) merged.set(key, item)
  }
  return [...merged.values()]
}
