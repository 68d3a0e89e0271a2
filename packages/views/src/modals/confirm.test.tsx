import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { useState } from 'react'
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { Confirm } from './confirm.tsx'

it('waits for the action: a failure is shown and can be tried again, a success closes the dialog', async () => {
  const answers = [Promise.withResolvers<void>(), Promise.withResolvers<void>()]
  const remove = vi.fn<() => Promise<void>>()
  for (const { promise } of answers) remove.mockReturnValueOnce(promise)
  function Page() {
    const [name, setName] = useState<string | undefined>('Notes')
    return (
      <Confirm
        open={name !== undefined}
        onOpenChange={() => setName(undefined)}
        title={`Delete ${name}?`}
        description="It can't be restored."
        cancelLabel="Cancel"
        confirmLabel="Delete"
        busyLabel="Deleting"
        failure="Couldn't delete it"
        onConfirm={remove}
      />
    )
  }
  await render(
    <>
      <Page />
      <Toaster />
    </>,
  )
  const titles: (string | undefined)[] = []
  const dialog = () => document.querySelector('[role=alertdialog]')
  const press = (name: string) =>
    page
      .getByRole('button', { name })
      .element()
      .dispatchEvent(new MouseEvent('click', { bubbles: true }))

  press('Delete')
  await expect.element(page.getByRole('button', { name: 'Deleting' })).toHaveAttribute('aria-busy', 'true')
  dialog()!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  answers[0]!.reject(new Error())
  await expect.element(page.getByText("Couldn't delete it")).toBeVisible()

  press('Delete')
  const observer = new MutationObserver(() => titles.push(dialog()?.querySelector('h2')?.textContent))
  observer.observe(document.body, { subtree: true, childList: true, characterData: true })
  answers[1]!.resolve()
  await expect.poll(dialog).toBeNull()
  observer.disconnect()
  expect(remove).toHaveBeenCalledTimes(2)
  expect(titles).not.toContain('Delete undefined?')
})
