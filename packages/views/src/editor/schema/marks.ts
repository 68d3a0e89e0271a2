import { shouldAutoLink } from '@quorvel/ui/markdown/detect-links.ts'
import { isSafeAddress } from '@quorvel/ui/markdown/safe-address.ts'
import { markInputRule, markPasteRule } from '@tiptap/core'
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

const highlighted = String.raw`(?:^|\s)(==([^\s=](?:[^=]*[^\s=])?)==)`

/** Doesn't highlight what is between two comparisons, such as "a == b && c == d". Tiptap's rules would remove their signs. */
export const HighlightExtension = Highlight.extend({
  addInputRules() {
    return [markInputRule({ find: new RegExp(`${highlighted}$`), type: this.type })]
  },
  addPasteRules() {
    return [markPasteRule({ find: new RegExp(highlighted, 'g'), type: this.type })]
  },
})
