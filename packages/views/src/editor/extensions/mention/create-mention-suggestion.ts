/*
 * Configures the caret menu that opens at "@". Each query is answered at once from the query
 * cache, while documents may still be loading in the background. When they arrive, the
 * subscription refreshes the menu, and the props are built again with the documents added.
 * Choosing an item inserts a mention chip.
 */
import type { QueryClient } from '@tanstack/react-query'
import { PluginKey } from '@tiptap/pm/state'
import { createCaretMenu, type CaretMenu } from '../popup/create-caret-menu.ts'
import { insertChip } from '../popup/insert-chip.ts'
import { knownDocMentions, loadDocMentions, subscribeToDocMentions } from './doc-mentions.ts'
import { findMentionMatch } from './find-mention-match.ts'
import { isMentionBoundary } from './mention-boundary.ts'
import { cachedMentions, matchesMentionQuery } from './mention-candidates.ts'
import { mergeMentionItems, type MentionItem, type MentionOptions } from './mention-item.ts'
import { MentionList } from './mention-list.tsx'

/** Creates the "@" menu for mentioning people, issues, projects and documents. */
export function createMentionSuggestion(cache: QueryClient, options: MentionOptions): CaretMenu {
  const isContext = options.mode === 'context'
  const findItems = (query: string): MentionItem[] => {
    // Runs for each query, but fetches nothing once the documents are cached. The result isn't
    // awaited.
    loadDocMentions(cache)
    if (!isContext) return cachedMentions(cache, query, options)
    const given = options.getContextItems().filter((item) => matchesMentionQuery(item, query))
    // In context mode, the host's own items stand alone until something other than spaces is
    // typed.
    return query.trim() ? mergeMentionItems(given, cachedMentions(cache, query, options)) : given
  }
  return createCaretMenu({
    char: '@',
    pluginKey: new PluginKey('mentionSuggestion'),
    allowSpaces: true,
    findSuggestionMatch: findMentionMatch,
    // A space after "@", as in "lunch @ home", closes the menu. Otherwise Enter could insert an unrelated issue.
    canOpenAt: (doc, position, query) => isMentionBoundary(doc, position) && !/^\s/.test(query),
    items: findItems,
    command: ({ editor, range, props: { id, label, type } }) =>
      insertChip(editor, range, { type: 'mention', id, label }, { type }),
    component: MentionList,
    getProps: ({ items, query, command }) => {
      // Documents can finish loading while the menu is open.
      const docs = knownDocMentions(cache, query)
      // The items were found when the query last changed, so they can lack documents that have
      // arrived since.
      const all = docs.length > 0 ? mergeMentionItems(items, docs) : items
      return { items: all, query, command, contextSearch: isContext }
    },
    subscribe: (refresh) => subscribeToDocMentions(cache, refresh),
  })
}
