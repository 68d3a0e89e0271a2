import { expect, it } from 'vitest'
import { isAllowedFileCardHref, preprocessFileCards } from './file-cards.ts'

const card = (href: string, name: string) =>
  `<div data-type="fileCard" data-href="${href}" data-filename="${name}"></div>`
const attachment = '/api/attachments/0A1B2C3D-0000-4000-8000-0123456789ab/download'

it.each([
  ['a card line', '  !file[a\\].pdf](/uploads/a.pdf) ', `  ${card('/uploads/a.pdf', 'a].pdf')}`],
  ['an attachment', `!file[a & "b"](${attachment})`, card(attachment, 'a &amp; &quot;b&quot;')],
  ['an old link to a file', '[a.pdf](https://cdn.x.y/a.pdf)', card('https://cdn.x.y/a.pdf', 'a.pdf')],
  [
    'an old link to object storage',
    '[a](https://b.s3.eu-west-1.amazonaws.com/a)',
    card('https://b.s3.eu-west-1.amazonaws.com/a', 'a'),
  ],
])('makes a card of %s', (_, line, element) => {
  expect(preprocessFileCards(`before\n${line}\nafter`, 'cdn.x.y')).toBe(`before\n${element}\nafter`)
})

it.each([
  ['a sentence', 'see !file[a](/uploads/a) there'],
  ['code', '```\n!file[a](/uploads/a)\n```'],
  ['an address that may not be opened', '!file[a](javascript:alert)\n!file[a](/api/users/1)'],
  ['an old link to a picture', '[a](https://cdn.x.y/a.PNG)'],
  ['a link to elsewhere', '[a](https://x.y/a.pdf)'],
])('leaves %s as it is', (_, text) => expect(preprocessFileCards(text, 'cdn.x.y')).toBe(text))

it('opens files of this server and of the web alone', () => {
  const allowed = ['https://x.y/a', 'HTTP://x.y', '/uploads/a', attachment]
  const refused = [
    'javascript:alert(1)',
    'data:text/html,a',
    '//x.y/a',
    '/../uploads/a',
    '/api/users',
    `${attachment}/x`,
    '',
  ]
  expect([...allowed, ...refused].filter(isAllowedFileCardHref)).toEqual(allowed)
})
