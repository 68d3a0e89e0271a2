import { withoutHiddenWords } from '@quorvel/ui/markdown/hidden-words.ts'
import MarkdownIt from 'markdown-it'
import { blockMath, deepNesting, fileCard, footnoteDefinition, sparseTable } from './block-rules.ts'
import { CjkFriendlyState } from './cjk-friendly-state.ts'
import {
  hidingCode,
  highlight,
  literalMath,
  mention,
  singleTilde,
  slashCommand,
  strikePairedTildes,
} from './inline-rules.ts'

/** Creates the parser for stored texts: CommonMark, GitHub's tables and strikethrough, and this application's own syntax. */
export function createDialect(): InstanceType<typeof MarkdownIt> {
  const dialect = new MarkdownIt({ html: true })

  // Unsafe URLs are handled when links are rendered.
  dialect.normalizeLink = withoutHiddenWords
  dialect.normalizeLinkText = (text) => text
  dialect.validateLink = () => true

  const endsParagraph = { alt: ['paragraph', 'reference', 'blockquote', 'list'] }
  dialect.block.ruler.before('table', 'deepNesting', deepNesting)
  dialect.block.ruler.before('table', 'sparseTable', sparseTable)
  dialect.block.ruler.before('fence', 'blockMath', blockMath, endsParagraph)
  dialect.block.ruler.before('html_block', 'fileCard', fileCard, endsParagraph)
  dialect.block.ruler.before('reference', 'footnoteDefinition', footnoteDefinition)

  dialect.inline.State = CjkFriendlyState
  dialect.inline.ruler.before('link', 'mention', mention)
  dialect.inline.ruler.before('link', 'slashCommand', slashCommand)
  dialect.inline.ruler.before('escape', 'literalMath', literalMath)
  dialect.inline.ruler.before('entity', 'hidingCode', hidingCode)
  dialect.inline.ruler.before('strikethrough', 'singleTilde', singleTilde)
  dialect.inline.ruler2.before('strikethrough', 'strikePairedTildes', strikePairedTildes)
  dialect.inline.ruler.before('emphasis', 'highlight', highlight)
  return dialect
}

/** Shared by all editors, because it has no state. */
export const dialect = createDialect()
