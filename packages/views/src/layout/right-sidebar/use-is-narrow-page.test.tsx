/*
 * Renders a small page in a real browser and checks when `useIsNarrowPage` changes its answer.
 * With the limit at 720 pixels, 900 is wide and 600 is narrow.
 */
import '@quorvel/ui/styles.css'
import { Dialog, DialogContent, DialogTitle, DialogTrigger } from '@quorvel/ui/components/dialog.tsx'
import { useRef } from 'react'
import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { page, userEvent } from 'vitest/browser'
import { useIsNarrowPage } from './use-is-narrow-page.ts'

/**
 * The dialog's key changes with the layout, so React mounts a new, closed dialog on each switch. A
 * switch that came too early would therefore make the open dialog disappear.
 */
function Page({ width }: { width: number }) {
  const element = useRef<HTMLDivElement>(null)
  const isNarrow = useIsNarrowPage(element)
  // Each layout has its own place for the sidebar.
  return (
    <div ref={element} style={{ width }}>
      {isNarrow ? 'Narrow' : 'Wide'}
      <Dialog key={String(isNarrow)}>
        <DialogTrigger>Runs</DialogTrigger>
        <DialogContent>
          <DialogTitle>All runs</DialogTitle>
        </DialogContent>
      </Dialog>
    </div>
  )
}

it('changes the layout with the width, but not under an open dialog', async () => {
  await page.viewport(1280, 800)
  const { rerender } = await render(<Page width={900} />)
  await page.getByRole('button', { name: 'Runs' }).click()
  await rerender(<Page width={600} />)
  // Longer than the hook's 300 ms delay, so the layout has had time to switch if the open dialog
  // did not hold it back.
  await new Promise((resolve) => setTimeout(resolve, 400))
  await expect.element(page.getByRole('dialog')).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByText('Narrow')).toBeVisible()
  await rerender(<Page width={900} />)
  await expect.element(page.getByText('Wide')).toBeVisible()
})
