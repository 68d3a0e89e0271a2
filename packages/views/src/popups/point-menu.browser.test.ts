import { expect, it, onTestFinished } from 'vitest'
import { yieldsToTextMenu } from './point-menu.ts'

it.each([
  { what: 'a selected word', from: [0, 0], to: [0, 5], yields: true },
  { what: 'only the line break after it', from: [0, 5], to: [1, 0], yields: false },
])('a right-click on $what: $yields', ({ from, to, yields }) => {
  const text = document.body.appendChild(document.createElement('div'))
  onTestFinished(() => text.remove())
  text.innerHTML = '<p>plain</p><p>words</p>'
  const place = ([paragraph, offset]: number[]) => [text.children[paragraph!]!.firstChild!, offset!] as const
  document.getSelection()!.setBaseAndExtent(...place(from), ...place(to))
  expect(yieldsToTextMenu(text.firstElementChild)).toBe(yields)
})
