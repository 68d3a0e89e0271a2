import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import type { SurfaceViewProps } from '../surface/views/surface-view-props.ts'
import { FixtureSurface } from './fixture-surface.tsx'
import { createFixture } from './fixture.ts'

/** Shows the ids of the "todo" column, with buttons that move an issue and load more. */
function Todo({ issues, statusPagination, onMoveIssue }: SurfaceViewProps) {
  const ids = issues.filter(({ status }) => status === 'todo').map(({ id }) => id)
  const [first = '', second = ''] = ids
  const swap = () => onMoveIssue?.(second, { position: 0, before_id: null, after_id: first }, () => {})
  return (
    <>
      <p data-testid="ids">{ids.join(' ')}</p>
      <button type="button" onClick={swap}>
        Swap
      </button>
      <button type="button" onClick={statusPagination.get('todo')?.loadMore}>
        More
      </button>
    </>
  )
}

it('moves issues, takes refused moves back, and loads more', async () => {
  const fixture = createFixture({ count: 300, pageSize: 10 })
  const screen = await render(<FixtureSurface fixture={fixture} view={Todo} />)
  const ids = () => screen.getByTestId('ids').element().textContent.split(' ')
  const [first, second] = ids()
  expect(ids()).toHaveLength(10)

  await screen.getByText('More').click()
  await expect.poll(ids).toHaveLength(20)
  await screen.getByText('Swap').click()
  await expect.poll(() => ids().slice(0, 2)).toEqual([second, first])

  fixture.refuseWrites('Not today')
  await screen.getByText('Swap').click()
  await expect.poll(() => fixture.moves.length).toBe(2)
  await expect.poll(() => ids().slice(0, 2)).toEqual([second, first])
})
