import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { focusOnMount } from './focus-on-mount.ts'

it('lets typing replace a short text, and continue a longer one', async () => {
  const screen = await render(<input aria-label="Limit" defaultValue="3" ref={focusOnMount} />)
  await userEvent.keyboard('5')
  await expect.element(screen.getByLabelText('Limit')).toHaveValue('5')
  await screen.rerender(<textarea aria-label="Instruction" defaultValue="Try the last ferry." ref={focusOnMount} />)
  await userEvent.keyboard(' Thanks.')
  await expect.element(screen.getByLabelText('Instruction')).toHaveValue('Try the last ferry. Thanks.')
})
