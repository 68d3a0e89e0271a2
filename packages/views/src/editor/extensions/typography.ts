import { Extension, textInputRule } from '@tiptap/core'

/** What is typed, and what it turns into. Undoing right afterwards brings back what was typed. */
const replacements: [typed: RegExp, becomes: string][] = [
  [/--$/, '—'],
  [/\.\.\.$/, '…'],
  [/(?:^|[\s{[(<'"\u2018\u201C])(")$/, '“'],
  [/"$/, '”'],
  [/(?:^|[\s{[(<'"\u2018\u201C])(')$/, '‘'],
  [/'$/, '’'],
  [/<-$/, '←'],
  [/->$/, '→'],
  [/\(c\)$/, '©'],
  [/\(r\)$/, '®'],
  [/\(tm\)$/, '™'],
  [/\(sm\)$/, '℠'],
  [/(?:^|\s)(1\/2)\s$/, '½'],
  [/(?:^|\s)(1\/4)\s$/, '¼'],
  [/(?:^|\s)(3\/4)\s$/, '¾'],
  [/\+\/-$/, '±'],
  [/!=$/, '≠'],
  [/<<$/, '«'],
  [/>>$/, '»'],
  [/\d+\s?([*x])\s?\d+$/, '×'],
  [/\^2$/, '²'],
  [/\^3$/, '³'],
]

export const TypographyExtension = Extension.create({
  name: 'typography',
  addInputRules: () => replacements.map(([find, replace]) => textInputRule({ find, replace })),
})
