/*
 * Renders provider logos and compares the resulting markup, to check which names share a drawing,
 * that repeated logos don't share ids, and how many logos a stack shows before it counts the rest.
 */
import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { ProviderIconStack } from './provider-icon-stack.tsx'
import { ProviderLogo } from './provider-logo.tsx'

const drawingOf = async (provider: string) => (await render(<ProviderLogo provider={provider} />)).container.innerHTML

// "devin" has no entry in the table, so it stands for the generic icon. "constructor" must draw
// the same icon, which fails if the table inherits from `Object.prototype`.
it.each([
  ['qoder', 'qoder_cloud', true],
  ['qoder', 'qoderclicn', true],
  ['pi', 'omp', true],
  ['devin', '', true],
  ['devin', 'constructor', true],
  ['claude', 'Claude', false],
])('%j and %j have one mark: %s', async (one, other, isSame) =>
  expect((await drawingOf(one)) === (await drawingOf(other))).toBe(isSame),
)

it('two marks with a mask draw with their own', async () => {
  const { container } = await render(
    <>
      <ProviderLogo provider="kiro" />
      <ProviderLogo provider="kiro" />
    </>,
  )
  const masks = [...container.querySelectorAll('mask')].map(({ id }) => id)
  expect(new Set(masks).size).toBe(2)
  // Each group must refer to the mask of its own logo, in document order.
  expect([...container.querySelectorAll('g')].map((part) => part.getAttribute('mask'))).toEqual(
    masks.map((id) => `url(#${id})`),
  )
})

// Four names fill the stack exactly, so there is no counter. Six leave 6 - 4 = 2 for it.
it.each([
  { keys: [], marks: 0, rest: '' },
  { keys: ['claude', 'codex', 'pi', 'kimi'], marks: 4, rest: '' },
  { keys: ['claude', 'codex', 'pi', 'kimi', 'muse', 'dim'], marks: 4, rest: '+2' },
])('a machine with $keys shows $marks marks and "$rest"', async ({ keys, marks, rest }) => {
  const { container } = await render(<ProviderIconStack providers={keys} />)
  expect([container.querySelectorAll('svg').length, container.textContent]).toEqual([marks, rest])
})
