import { expect, it } from 'vitest'
import { slowSelectors } from './slow-styles.ts'

it.each([
  ['.a:has(:focus) *{color:red}', 1],
  ['.a:has(:is(.b,:focus))>*{color:red}', 1],
  [':is(.a:has(:focus-visible) *)[data-slot=state]{visibility:hidden}', 1],
  ['@media (width>1px){.a:has(:focus){& *{color:red}}}', 1],
  ['.a:has(>*>.b) .c{color:red}', 0],
  ['.a:has(:focus) .b,.c>*{color:red}', 0],
  [String.raw`.has-\[\*\]\:b:has(*){color:red}.c *{color:red}`, 0],
])('finds rules for any element below a :has(): %s', (css, count) => {
  expect(slowSelectors(css)).toHaveLength(count)
})
