import { stripChannelMediaMarkers } from '@quorvel/ui/markdown/channel-media-markers.ts'
import { preprocessFileCards } from '@quorvel/ui/markdown/file-cards.ts'
import { preprocessIssueIdentifiers } from '@quorvel/ui/markdown/issue-identifiers.ts'
import { preprocessMentionShortcodes } from '@quorvel/ui/markdown/mention-shortcodes.ts'
import { preprocessLinks } from '@quorvel/ui/markdown/preprocess-links.ts'

export interface PreprocessOptions {
  /** The host of uploaded files, as the server announces it after signing in. Run the pass again when it changes. */
  cdnDomain: string
  /** For reading only. */
  autolinkIssueIdentifiers?: boolean
}

/** What happens to every stored text before it is read, so that editor and renderer see the same links, mentions and files. */
export function preprocessMarkdown(
  markdown: string | null | undefined,
  { cdnDomain, autolinkIssueIdentifiers = false }: PreprocessOptions,
): string {
  if (!markdown) return ''
  const migrated = preprocessMentionShortcodes(stripChannelMediaMarkers(markdown))
  const identified = autolinkIssueIdentifiers ? preprocessIssueIdentifiers(migrated) : migrated
  return preprocessFileCards(preprocessLinks(identified), cdnDomain)
}
