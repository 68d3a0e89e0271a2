import { shouldAutoLink } from '@quorvel/ui/markdown/detect-links.ts'
import { isSafeAddress } from '@quorvel/ui/markdown/safe-address.ts'
import { Code } from '@tiptap/extension-code'
import { Highlight } from '@tiptap/extension-highlight'
import { Link } from '@tiptap/extension-link'

/** Allows bold and linked code, which agents often write. Tiptap's code mark would remove all other marks. */
export const CodeMark = Code.extend({ excludes: 'code' })

/** Text that is typed directly after a link doesn't become part of it. Typed URLs become links only when the text is stored. */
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
