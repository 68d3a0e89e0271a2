import { beforeEach, expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { typeAhead } from './type-ahead.ts'

let button: HTMLButtonElement
let endTypeAhead: () => void
const pageKeys: string[] = []
beforeEach(() => {
  pageKeys.length = 0
  button = document.body.appendChild(document.createElement('button'))
  // A menu focuses the chosen item after its handler.
  button.addEventListener('click', () => {
    endTypeAhead = typeAhead()
    button.focus()
  })
  const listen = ({ key, ctrlKey, target }: KeyboardEvent) => target === document.body && !ctrlKey && pageKeys.push(key)
  document.addEventListener('keydown', listen)
  return () => {
    endTypeAhead()
    document.removeEventListener('keydown', listen)
    document.body.replaceChildren()
  }
})

it('types into a field that appears later what was typed until then', async () => {
  await userEvent.click(button)
  await userEvent.keyboard('Rainy{Backspace} gau')
  const title = document.body.appendChild(document.createElement('input'))
  title.value = 'Untitled'
  title.focus()
  title.select()
  await userEvent.keyboard('ge')
  expect(title.value).toBe('Rain gauge')
  expect(pageKeys).toEqual([])
  expect(document.querySelector('textarea')).toBeNull()
})

it('leaves a selected text as it is if nothing was typed', async () => {
  await userEvent.click(button)
  await expect.poll(() => document.activeElement?.tagName).toBe('TEXTAREA')
  const name = document.body.appendChild(document.createElement('input'))
  name.value = 'Blockers (copy)'
  name.focus()
  name.select()
  await expect.poll(() => document.querySelector('textarea')).toBeNull()
  expect(name.value).toBe('Blockers (copy)')
})

it('goes on in the next field if Enter leads there', async () => {
  await userEvent.click(button)
  await userEvent.keyboard('Rain{Enter}Every{Enter}hour')
  const title = document.body.appendChild(document.createElement('input'))
  const text = document.body.appendChild(document.createElement('textarea'))
  title.addEventListener('keydown', (event) => {
    event.preventDefault()
    text.focus()
  })
  title.focus()
  await expect.poll(() => text.value).toBe('Every\nhour')
  expect(title.value).toBe('Rain')
})

it('goes on in the next field after Tab', async () => {
  await userEvent.click(button)
  await userEvent.keyboard('Rain{Tab}Every hour')
  const [title, text] = ['input', 'textarea'].map((kind) => document.body.appendChild(document.createElement(kind)))
  title!.focus()
  await expect.poll(() => (text as HTMLTextAreaElement).value).toBe('Every hour')
  expect((title as HTMLInputElement).value).toBe('Rain')
})

it.each([
  { way: 'the field does not appear after all', end: async () => endTypeAhead() },
  { way: 'the person clicks elsewhere', end: () => userEvent.click(document.body) },
  { way: 'the person presses Escape', end: () => userEvent.keyboard('{Escape}') },
  { way: 'the person goes to another tab', end: () => userEvent.keyboard('{Control>}2{/Control}') },
])('leaves the keys to the page once $way', async ({ end }) => {
  await userEvent.click(button)
  await userEvent.keyboard('Rain')
  await end()
  await userEvent.keyboard('j')
  expect(pageKeys).toEqual(['j'])
})
