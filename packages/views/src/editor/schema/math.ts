import { Node } from '@tiptap/core'
import { fromAttribute } from './from-attribute.ts'

const expressionAttribute = {
  expression: {
    default: '',
    parseHTML: fromAttribute('data-expression'),
    rendered: false,
  },
}

export const BlockMathSchema = Node.create({
  name: 'blockMath',
  group: 'block',
  atom: true,
  code: true,
  defining: true,
  isolating: true,
  selectable: true,
  addAttributes: () => expressionAttribute,
  parseHTML: () => [{ tag: '[data-type="block-math"]' }],
  renderHTML: ({ node: { attrs } }) => [
    'div',
    { 'data-type': 'block-math', 'data-expression': attrs['expression'] },
    attrs['expression'],
  ],
  renderText: ({ node }) => node.attrs['expression'],
})

export const InlineMathSchema = Node.create({
  name: 'inlineMath',
  group: 'inline',
  inline: true,
  atom: true,
  selectable: true,
  addAttributes: () => expressionAttribute,
  parseHTML: () => [{ tag: 'span[data-type="inline-math"]' }],
  renderHTML: ({ node: { attrs } }) => [
    'span',
    { 'data-type': 'inline-math', 'data-expression': attrs['expression'] },
    attrs['expression'],
  ],
  renderText: ({ node }) => node.attrs['expression'],
})
