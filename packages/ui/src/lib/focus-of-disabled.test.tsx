import { useState } from 'react'
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { Button } from '../components/button.tsx'
import { Dialog, DialogContent, DialogTitle } from '../components/dialog.tsx'

let finish: () => void

function SlowButton() {
  const [isBusy, setBusy] = useState(false)
  const run = () => {
    setBusy(true)
    finish = () => setBusy(false)
  }
  return (
    <Button disabled={isBusy} onClick={run}>
      Retry
    </Button>
  )
}

const retry = page.getByRole('button', { name: 'Retry' })

async function pressRetry() {
  ;(retry.element() as HTMLElement).focus()
  await userEvent.keyboard('{Enter}')
  await expect.element(retry).toBeDisabled()
  await expect.element(retry).not.toHaveFocus()
}

it('returns the focus to a pressed button once it is enabled again, also in a dialog', async () => {
  const { rerender } = await render(<SlowButton />)
  await pressRetry()
  finish()
  await expect.element(retry).toHaveFocus()

  await rerender(
    <Dialog open>
      <DialogContent>
        <DialogTitle>Run</DialogTitle>
        <SlowButton />
      </DialogContent>
    </Dialog>,
  )
  await pressRetry()
  finish()
  await expect.element(retry).toHaveFocus()
})

it('leaves the focus alone if a key was pressed while the button was disabled', async () => {
  await render(<SlowButton />)
  await pressRetry()
  await userEvent.keyboard('j')
  finish()
  await expect.element(retry).toBeEnabled()
  await expect.element(retry).not.toHaveFocus()
})
