import { stripChannelMediaMarkers } from '@quorvel/ui/markdown/channel-media-markers.ts'
import { preprocessFileCards } from '@quorvel/ui/markdown/file-cards.ts'
import { withoutHiddenWords } from '@quorvel/ui/markdown/hidden-words.ts'
import { preprocessIssueIdentifiers } from '@quorvel/ui/markdown/issue-identifiers.ts'
import { preprocessMentionShortcodes } from '@quorvel/ui/markdown/mention-shortcodes.ts'
import { preprocessLinks } from '@quorvel/ui/markdown/preprocess-links.ts'

export interface PreprocessOptions {
  /** The host name for uploaded files, which the server announces after sign-in. Run this again when it changes. */
  cdnDomain: string
  /** Only for reading, because it changes the text. */
  autolinkIssueIdentifiers?: boolean
}

/** Prepares a stored text for parsing, so that editor and renderer find the same links, mentions and files. */
export function preprocessMarkdown(
  markdown: string | null | undefined,
  { cdnDomain, autolinkIssueIdentifiers = false }: PreprocessOptions,
): string {
  if (!markdown) return ''
  const migrated = preprocessMentionShortcodes(stripChannelMediaMarkers(withoutHiddenWords(markdown)))
  const identified = autolinkIssueIdentifiers ? preprocessIssueIdentifiers(migrated) : migrated
  return preprocessFileCards(preprocessLinks(identified), cdnDomain)
}
