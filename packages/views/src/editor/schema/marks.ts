import { shouldAutoLink } from '@quorvel/ui/markdown/detect-links.ts'
import { isSafeAddress } from '@quorvel/ui/markdown/safe-address.ts'
import { Code } from '@tiptap/extension-code'
import { Highlight } from '@tiptap/extension-highlight'
import { Link } from '@tiptap/extension-link'

/** Code can be bold or linked, as agents write it all the time; the framework's own code mark would drop the rest. */
export const CodeMark = Code.extend({ excludes: 'code' })

/** Text typed right after a link is not part of it. Nothing becomes a link while typing: bare addresses do when text is stored. */
export const LinkExtension = Link.extend({
  addAttributes() {
    const { href, title } = this.parent?.() ?? {}
    return { href: href!, title: title! }
  },
}).configure({
  openOnClick: false,
  autolink: false,
  isAllowedUri: isSafeAddress,
  shouldAutoLink,
})

export const HighlightExtension = Highlight
