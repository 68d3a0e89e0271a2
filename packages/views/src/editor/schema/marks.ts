import { shouldAutoLink } from '@quorvel/ui/markdown/detect-links.ts'
import { isSafeAddress } from '@quorvel/ui/markdown/safe-address.ts'
import { Code } from '@tiptap/extension-code'
import { Highlight } from '@tiptap/extension-highlight'
import { Link } from '@tiptap/extension-link'

/** Code can be bold or linked, as agents write it all the time; the framework's own code mark would drop the rest. */
export const CodeMark = Code.extend({ excludes: 'code' })

/**
 * Text typed right after a link is not part of it. Bare addresses in stored text become links before it is read, so while
 * typing only `[words](address)` makes a link.
 */
export const LinkExtension = Link.extend({
  addAttributes() {
    const { href, title } = this.parent?.() ?? {}
    return { href: href!, title: title! }
  },
}).configure({
  openOnClick: false,
  autolink: false,
  markdownLinks: true,
  isAllowedUri: isSafeAddress,
  shouldAutoLink,
})

export const HighlightExtension = Highlight
