import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { openFen } from '../settings/settings.test-support.tsx'
import WorkspaceTab from '../settings/workspace/workspace-tab.tsx'
import { useWorkspaceFields } from './use-workspace-fields.ts'
import { WorkspaceCreateFields } from './workspace-create-fields.tsx'

const typeAtStart = async (name: string, text: string) => {
  await page.getByRole('textbox', { name }).click()
  await userEvent.keyboard('{Home}')
  // One key at a time: React has to render between them.
  for (const key of text) await userEvent.keyboard(key)
}

it('takes small letters typed before the end of an issue prefix or an address where they are typed', async () => {
  const update = vi.fn<(id: string, patch: Partial<Workspace>) => Promise<Partial<Workspace>>>()
  update.mockImplementation((id, patch) => Promise.resolve({ id, slug: 'fen', name: 'Fen', ...patch }))
  useFakeApi({ updateWorkspace: update })
  await render(openFen().inWindow(<WorkspaceTab />))
  await typeAtStart('Issue prefix', 'a-b')
  await expect.element(page.getByText('ABFEN-123')).toBeVisible()
  const prefix = page.getByRole('textbox', { name: 'Issue prefix' })
  // This Enter ends the composition of an input method. The field must not change its text then.
  const enter = { key: 'Enter', isComposing: true, bubbles: true }
  prefix.element().dispatchEvent(new KeyboardEvent('keydown', enter))
  await expect.element(prefix).toHaveValue('a-bFEN')
  await userEvent.keyboard('{Enter}')
  await expect.element(prefix).toHaveValue('ABFEN')
  await typeAtStart('Workspace address', 'AB')
  await expect.poll(() => update.mock.calls).toEqual([['w1', { issue_prefix: 'ABFEN' }]])
  await page.getByRole('button', { name: 'Change address' }).click()
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('abfen')
})

it('does so for a new workspace, too', async () => {
  const Form = () => <WorkspaceCreateFields fields={useWorkspaceFields()} isCreating={false} onSubmit={() => {}} />
  await render(openFen().inWindow(<Form />))
  await page.getByRole('textbox', { name: 'Name' }).fill('Larkfield')
  await typeAtStart('Issue prefix', 'ab')
  await expect.element(page.getByText('ABLAR-123')).toBeVisible()
})
