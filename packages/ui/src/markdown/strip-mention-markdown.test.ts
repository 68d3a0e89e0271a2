import { expect, it } from 'vitest'
import { stripMentionMarkdown } from './strip-mention-markdown.ts'

it.each([
  ['Ask [@Ada](mention://member/u1) about [QRV-1](mention://issue/i1).', 'Ask @Ada about QRV-1.'],
  [String.raw`[@Ada \[ops\]](mention://member/u1)`, '@Ada [ops]'],
  ['[plan](https://team.example)', '[plan](https://team.example)'],
  [String.raw`\[@Ada](mention://member/u1)`, String.raw`\[@Ada](mention://member/u1)`],
  ['[[@Ada](mention://member/u1)', '[@Ada'],
])('shows %s as %s', (markdown, shown) => expect(stripMentionMarkdown(markdown)).toBe(shown))
