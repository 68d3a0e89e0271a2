import { describe, expect, it } from 'vitest'
import { composeAnnotatedReply, locateReplyAnnotation, quoteText } from './reply-annotations.ts'

describe('the Markdown that is sent', () => {
  const remark = (quote: string, note = 'Why?') => ({ quote, note })
  it.each([
    { from: ' Just words ', notes: [], sends: 'Just words' },
    {
      from: '',
      notes: [remark('a.b\r\n  c'), remark('d', ' Sure? '), remark('e', ' ')],
      sends: '> a&#46;b\n> &nbsp;&nbsp;c\n\nWhy?\n\n&nbsp;\n\n> d\n\nSure?',
    },
    { from: '/Note please', notes: [remark('d')], sends: '/Note\n\n> d\n\nWhy?\n\n---\n\nplease' },
    { from: '/notes please', notes: [remark('d')], sends: '> d\n\nWhy?\n\n---\n\n/notes please' },
  ])('of $from with $notes.length notes is $sends', ({ from, notes, sends }) =>
    expect(composeAnnotatedReply(from, notes)).toBe(sends),
  )

  it('quotes nothing that calls somebody or formats', () => {
    expect(quoteText(' \t[@Ann](mention://member/1) &amp; `x`')).toBe(
      '&nbsp;&nbsp;&nbsp;&nbsp;&#91;@Ann&#93;&#40;mention&#58;//member/1&#41; &amp;amp; &#96;x&#96;',
    )
  })
})

it.each([
  { text: 'one two, one three', prefix: '', suffix: ' three', at: 9 },
  { text: 'one two, one two', prefix: '', suffix: ' two', at: undefined },
  { text: 'one two', prefix: 'cut off ', suffix: '', at: undefined },
  { text: 'away', prefix: '', suffix: '', at: undefined },
])('finds a passage in "$text" at $at', ({ text, prefix, suffix, at }) =>
  expect(locateReplyAnnotation(text, { quote: 'one', prefix, suffix })).toBe(at),
)
