import { Code } from '@tiptap/extension-code'
import { Highlight } from '@tiptap/extension-highlight'
import { Link } from '@tiptap/extension-link'

/** Code can be bold or linked, as agents write it all the time; the framework's own code mark would drop the rest. */
export const CodeMark = Code.extend({ excludes: 'code' })

const refused = /^(javascript|data|vbscript):/i

/**
 * Text typed right after a link is not part of it. Bare addresses in stored text become links before it is read, so nothing
 * is linked while typing.
 */
export const LinkExtension = Link.extend({
  addAttributes() {
    const { href, title } = this.parent?.() ?? {}
    return { href: href!, title: title! }
  },
}).configure({
  openOnClick: false,
  autolink: false,
  // Browsers skip control characters and white space in a scheme.
  isAllowedUri: (address) => !refused.test(address.replace(/[\p{Cc}\s]/gu, '')),
})

export const HighlightExtension = Highlight
