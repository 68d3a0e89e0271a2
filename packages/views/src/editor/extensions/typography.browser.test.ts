import { expect, it } from 'vitest'
import { mountEditor } from '../testing/mount-editor.ts'
import { typeText } from '../testing/type-into.ts'

it.each([
  ['prose', 'Settings -> Billing... 1/2 of 3 x 4 +/- ', 'Settings → Billing… ½ of 3 × 4 ±'],
  ['code, only behind it', '`a -> b` -> c', '`a -> b` → c'],
  ['a formula, only behind it', '$f -> b$ -> c', '$f -> b$ → c'],
  ['an address, only behind it', 'https://x.y/c++/-/a +/-', 'https://x.y/c++/-/a ±'],
])('sets the signs of print in %s', (_, typed, written) => {
  const { editor, markdown } = mountEditor('')
  typeText(editor, typed)
  expect(markdown()).toBe(written)
})

it.each([
  'npm test -- --watch ',
  `grep "a b" x 'c' >> log.txt `,
  'git diff HEAD^2 main...next ',
  'go test ./... ',
  'ffmpeg -s 1920x1080 ',
  'if (a != b && p->c) x = 2*3 << 4 ',
  'a == 1 && b == 2 ',
  'let f = (a, b) => a * b * c ',
  'SELECT * FROM a WHERE b * c ',
  'SELECT *, COUNT(*) FROM a ',
  'ls *.ts *.js ',
  'either (a) oil, (b) water or (c) air ',
  'Button (sm), save(r), mktime(tm) ',
  'src/** and ** or _ and _ or ~~ and ~~ ',
])('leaves %s as it is typed', (typed) => {
  const { editor } = mountEditor('')
  typeText(editor, typed)
  expect(editor.getText()).toBe(typed)
})
