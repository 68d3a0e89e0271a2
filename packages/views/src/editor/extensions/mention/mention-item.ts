import type { MentionType } from '../../schema/attributes.ts'

/** One row of the mention menu. An accepted row becomes a mention with its `id`, `label` and `type`. */
export interface MentionItem {
  /** Of a member: the user's id. Of the whole workspace: "all". */
  id: string
  /** A name, a title, or an issue's identifier. */
  label: string
  type: MentionType
  group?: 'current' | 'recent' | 'search'
  /** An issue's title, or a project's description. */
  description?: string
  status?: string
  statusCategory?: string
  icon?: string | null
  projectStatus?: string
  projectArchived?: boolean
  /** Why the row can't be chosen: the code of a blocked trigger. */
  disabledReason?: string
}

export type MentionMode = 'default' | 'context'

export interface MentionOptions {
  mode: MentionMode
  getContextItems: () => readonly MentionItem[]
  hideGuests: boolean
  hideSquads: boolean
}

/** Tells rows apart, and remembers them. */
export const mentionItemKey = ({ type, id }: Pick<MentionItem, 'type' | 'id'>): string => `${type}:${id}`

/** One list of several, in which each row stands where it comes first. */
export function mergeMentionItems(...lists: (readonly MentionItem[])[]): MentionItem[] {
  const merged = new Map<string, MentionItem>()
  for (const item of lists.flat()) {
    const key = mentionItemKey(item)
    if (!merged.has(key)) merged.set(key, item)
  }
  return [...merged.values()]
}
