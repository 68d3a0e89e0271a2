/*
 * Checks how many rows the static start of a list renders, and how much space it reserves for the
 * others.
 */
import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { VirtuosoSeed, type VirtuosoSeedProps } from './virtuoso-seed.tsx'

type Props = Partial<VirtuosoSeedProps<string>>

// The spacer covers the rows beyond `count`: 100 rows with 10 drawn leave 90, and 90 times 110 is
// 9900 pixels. A CSS length can't be multiplied in advance, so it ends up in `calc`. Without
// `count`, 30 rows are drawn.
it.each<{ what: string; rows: number; props: Props; drawn: number; spacer: string | undefined }>([
  { what: 'an empty list', rows: 0, props: { estimatedItemHeight: 36 }, drawn: 0, spacer: undefined },
  { what: 'a short list', rows: 9, props: { count: 10, estimatedItemHeight: 36 }, drawn: 9, spacer: undefined },
  { what: 'a long list', rows: 100, props: { count: 10, estimatedItemHeight: 110 }, drawn: 10, spacer: '9900px' },
  {
    what: 'rows as high as a theme has them',
    rows: 100,
    props: { count: 10, estimatedItemHeight: 'var(--row)' },
    drawn: 10,
    spacer: 'calc(90 * var(--row))',
  },
  { what: 'rows of unknown height', rows: 100, props: {}, drawn: 30, spacer: undefined },
])('gives $what its first rows and its height', async ({ rows, props, drawn, spacer }) => {
  const { container } = await render(
    <VirtuosoSeed
      items={Array.from({ length: rows }, (_, index) => `row ${index}`)}
      computeItemKey={(_index, item) => item}
      itemContent={(_index, item) => <p>{item}</p>}
      {...props}
    />,
  )
  expect(container.querySelectorAll('p')).toHaveLength(drawn)
  // An undefined height means that there is no spacer element at all.
  expect(container.querySelector<HTMLElement>('[aria-hidden]')?.style.height).toBe(spacer)
})
