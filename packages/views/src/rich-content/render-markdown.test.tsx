import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { renderMarkdown } from './render-markdown.tsx'

it.each([
  { href: '/uploads/plan.pdf', opens: true },
  { href: 'file:///bin/sh', opens: false },
  { href: '//elsewhere.example/plan.pdf', opens: false },
])('shows the card of $href, which opens: $opens', async ({ href, opens }) => {
  const card = `<div data-type="fileCard" data-href="${href}" data-filename="plan.pdf"></div>`
  const { container } = await render(<div>{renderMarkdown(card, '')}</div>)
  expect([container.textContent, container.querySelector('button') !== null]).toEqual(['plan.pdf', opens])
})
