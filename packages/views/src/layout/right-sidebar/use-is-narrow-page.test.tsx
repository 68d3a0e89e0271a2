import { useRef } from 'react'
import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { page } from 'vitest/browser'
import { useIsNarrowPage } from './use-is-narrow-page.ts'

function Page({ width }: { width: number }) {
  const element = useRef<HTMLDivElement>(null)
  const isNarrow = useIsNarrowPage(element)
  return (
    <div ref={element} style={{ width }}>
      {isNarrow ? 'Narrow' : 'Wide'}
    </div>
  )
}

it('changes the layout with the width', async () => {
  await page.viewport(1280, 800)
  const { rerender } = await render(<Page width={900} />)
  await expect.element(page.getByText('Wide')).toBeVisible()
  await rerender(<Page width={600} />)
  await expect.element(page.getByText('Narrow')).toBeVisible()
  await rerender(<Page width={900} />)
  await expect.element(page.getByText('Wide')).toBeVisible()
})
