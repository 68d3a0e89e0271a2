import { Extension, InputRule, textInputRule } from '@tiptap/core'

/**
 * Typed characters and their replacements. Undo directly afterwards restores the typed characters. Agents read what is
 * typed, so nothing is replaced that commands, paths and code consist of: "--", straight quotes, "^2", "!=", ">>", "*",
 * "(c)", which also numbers a list in a sentence, or dots and arrows that touch other signs, as in "./..." and "a->b".
 */
const replacements: [typed: RegExp, becomes: string][] = [
  [/\p{L}(\.\.\.)\s$/u, '…'],
  [/\s(<-)\s$/, '←'],
  [/\s(->)\s$/, '→'],
  [/(?:^|\s)(1\/2)\s$/, '½'],
  [/(?:^|\s)(1\/4)\s$/, '¼'],
  [/(?:^|\s)(3\/4)\s$/, '¾'],
  [/\+\/-$/, '±'],
  [/\d\s(x)\s\d$/, '×'],
]

/** No replacements in URLs, or in code and formulas that aren't closed yet. The "$" of a price doesn't start a formula. */
const isLiteral = (before: string) =>
  /`|\$(?![\d\s])|(?::\/\/|www\.)\S*$/.test(before.replace(/`[^`]*`|\$\$?[^$\s](?:[^$]*[^$\s])?\$\$?/g, ''))

function typographyRule([find, replace]: [RegExp, string]): InputRule {
  const { handler } = textInputRule({ find, replace })
  return new InputRule({ find, handler: (typed) => (isLiteral(typed.match.input!) ? null : handler(typed)) })
}

/** At the start of a line, Markdown can only store a tab as a character reference, which agents would have to decode. */
const indentation = textInputRule({ find: /(?:^|\n)\u2003*(\t)$/, replace: '\u{2003}', undoable: false })

export const TypographyExtension = Extension.create({
  name: 'typography',
  addInputRules: () => [...replacements.map(typographyRule), indentation],
})
