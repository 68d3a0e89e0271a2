import { expect, it } from 'vitest'
import { toPlainLine, toPlainText } from './plain-text.ts'

it.each([
  ['## Done\n\n- [x] **Two** fixes in `merge.ts`', 'Done Two fixes in merge.ts'],
  ['See [LRK-479](mention://issue/1) and ![a plan](/a.png)', 'See LRK-479 and a plan'],
  ['```ts\nconst some_value = **2 * 3\n```\n*now*', 'const some_value = **2 * 3 now'],
  ['| a | b |\n| --- | --- |\n| 1 | 2 |', 'a b 1 2'],
  ['un**believ**able, ~~old~~ ==new== _words_ in snake_case', 'unbelievable, old new words in snake_case'],
  ['<details><summary>Log</summary> a &lt; b</details><!-- seen -->', 'Log a < b'],
  ['Use `<br>`, see <https://a.b/c_d> and !file[log_1.txt](/f(1))', 'Use <br>, see https://a.b/c_d and log_1.txt'],
  [
    String.raw`It costs $5-$6 or $7, and $\frac{a}{b}$ is \*exact\*`,
    String.raw`It costs $5-$6 or $7, and \frac{a}{b} is *exact*`,
  ],
  ['$$\nx^2\n$$', 'x^2'],
  ['The path is $HOME/`name`$', 'The path is HOME/name'],
  ['[![build](/b.svg)](https://ci.example) passes', 'build passes'],
  ['...ssue/0b8f) fails after **the [plan](https://exam...', '...fails after the plan'],
  ['...c41-4d3e-9f0a-2b7c5d8e1f3a) fails at night', '...fails at night'],
  ['...RK-4](mention://issue/1) fails', '...RK-4 fails'],
  ['It fails, see [LRK-4 Photos are lo', 'It fails, see LRK-4 Photos are lo'],
  ['the range [0, 10) is half open', 'the range [0, 10) is half open'],
  ['Press [ to go back', 'Press [ to go back'],
])('reads %j in plain words', (markdown, words) => expect(toPlainLine(markdown)).toBe(words))

it('keeps the line breaks of a longer excerpt', () => {
  expect(toPlainText('Hi **all**,\n\n> quoted\n- one\n- two')).toBe('Hi all,\nquoted\none\ntwo')
  expect(toPlainText('NO93 \u202E749 7111')).toBe('NO93 749 7111')
})
