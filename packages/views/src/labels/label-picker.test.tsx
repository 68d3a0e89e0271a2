/*
 * Runs the label picker in a browser, with the server functions supplied by each test. The tests
 * go through the three modes of the picker: a draft that only reports ids, an issue and a skill.
 * Many of the server's answers are promises that a test settles itself or leaves open, so the
 * screen can be checked before, during and after a request. The last test leaves the picker aside
 * and renders a chip and a dot directly.
 */
import { issueKeys } from '@quorvel/core/issues/keys.ts'
import { issueLabelsOptions } from '@quorvel/core/labels/label-queries.ts'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { page, userEvent } from 'vitest/browser'
import { beforeEach, expect, it, vi } from 'vitest'
import { went } from '../actors/actors.test-support.tsx'
import { ColorDot } from '../appearance/color-dot.tsx'
import { show } from '../issues/pickers/pickers.test-support.tsx'
import { LabelChip } from './label-chip.tsx'
import { LabelPicker } from './label-picker.tsx'

const labels = [
  { id: 'bug', name: 'Bug', color: '#ef4444' },
  { id: 'sync', name: 'sync', color: '#3b82f6' },
]
// `went` is shared through its module, and a test below compares its whole list of calls, so calls
// from earlier tests must not remain.
beforeEach(() => vi.clearAllMocks())

/** Uses the picker like the dialog for a new issue. */
function Draft({ onChange }: { onChange: (ids: string[]) => void }) {
  // No label has the id `gone`. It must survive every change although it is never shown.
  const [ids, setIds] = useState(['sync', 'gone'])
  return (
    <LabelPicker
      selectedIds={ids}
      onSelectedIdsChange={(next) => {
        // Without this update the next change would start from the first ids again, and `bug`
        // would be lost when `new` is added.
        setIds(next)
        onChange(next)
      }}
    />
  )
}

/**
 * Reads the page anew on each call, so it can also be passed to `expect.poll`.
 */
const options = () =>
  page
    .getByRole('option')
    .elements()
    .map(({ textContent }) => textContent)

it('makes a label by its name, and keeps what was chosen while the server answers', async () => {
  const onChange = vi.fn()
  // Stays open until the test resolves it, which leaves time to choose another label in between.
  const answer = Promise.withResolvers<object>()
  const createLabel = vi.fn(() => answer.promise)
  await show(<Draft onChange={onChange} />, {
    labels,
    server: { createLabel, listLabels: () => new Promise(() => {}) },
  })
  // `exact` is needed because the button that removes the chip also has “sync” in its name.
  await page.getByRole('button', { name: 'sync', exact: true }).click()
  // Case is ignored in the search: `BUG` finds `Bug`, and no second label of that name is offered.
  await userEvent.keyboard('BUG')
  expect(options()).toEqual(['Bug'])
  await userEvent.keyboard('gy')
  expect(options()).toEqual(['Create label “BUGgy”'])
  // The second Enter arrives while the first request is still open. It must not create another
  // label, which the check of all calls at the end confirms.
  await userEvent.keyboard('{Enter}{Enter}')

  await userEvent.clear(page.getByRole('combobox'))
  await page.getByRole('option', { name: 'Bug' }).click()
  answer.resolve({ id: 'new', name: 'BUGgy', color: '#22c55e' })
  // The first call reports `sync, gone, bug`. The second comes after the answer and appends `new`
  // to that list, not to the one from when Enter was pressed.
  await vi.waitUntil(() => onChange.mock.calls.length === 2)
  expect(onChange.mock.lastCall).toEqual([['sync', 'gone', 'bug', 'new']])
  // The colour is left out of the comparison, since it is computed from the name.
  expect(createLabel.mock.calls).toEqual([[expect.objectContaining({ name: 'BUGgy', resource_type: 'issue' })]])
})

it('offers to create a label only once the existing labels have loaded', async () => {
  const loaded = Promise.withResolvers<object>()
  const createLabel = vi.fn(() => new Promise(() => {}))
  const attachLabelToResource = vi.fn(async () => ({ labels }))
  await show(<LabelPicker skillId="s" defaultOpen />, {
    server: {
      listLabels: () => loaded.promise,
      listLabelsForResource: async () => ({ labels: [] }),
      createLabel,
      attachLabelToResource,
    },
  })
  // Keys go to the focused element, so typing must wait until the search has the focus.
  await expect.element(page.getByRole('combobox')).toHaveFocus()
  // `bug` may already exist while the list is loading, so Enter must do nothing yet.
  await userEvent.keyboard('bug{Enter}')
  expect(createLabel).not.toHaveBeenCalled()
  loaded.resolve({ labels })
  // The typed search is still there after loading and now finds the existing label, which the next
  // Enter attaches.
  await expect.poll(options).toEqual(['Bug'])
  await userEvent.keyboard('{Enter}')
  await vi.waitFor(() => expect(attachLabelToResource).toHaveBeenCalledWith('skill', 's', 'bug'))
})

it('shows at once what an issue gets and loses, and says what the server refuses', async () => {
  // Held back so that the selection can be seen before the server refuses it.
  const refusal = Promise.withResolvers<never>()
  const attachLabel = vi.fn(() => refusal.promise)
  const detachLabel = vi.fn(() => Promise.resolve({ labels: [] }))
  // Reports only `sync`, so loading the labels again after the refusal agrees with the selection
  // being undone.
  const listIssueLabels = vi.fn(() => Promise.resolve({ labels: labels.slice(1) }))
  await show(<LabelPicker issueId="1" />, { labels, server: { attachLabel, detachLabel, listIssueLabels } })
  await page.getByRole('button', { name: 'sync', exact: true }).click()
  await page.getByRole('option', { name: 'Bug' }).click()
  // The request is still open here, so this selection is shown ahead of the answer.
  await expect.element(page.getByRole('option', { name: 'Bug' })).toHaveAttribute('aria-selected', 'true')
  const say = vi.spyOn(toast, 'error')
  refusal.reject(new Error('No'))
  await expect.element(page.getByRole('option', { name: 'Bug' })).toHaveAttribute('aria-selected', 'false')
  expect(say).toHaveBeenCalledWith('No')

  await userEvent.keyboard('{Escape}')
  // From now on the server agrees that `sync` is gone. Otherwise loading again would bring the
  // chip back.
  listIssueLabels.mockResolvedValue({ labels: [] })
  await page.getByRole('button', { name: 'Remove the label “sync”' }).click()
  // With no label left, the trigger is named by its general text instead of the label names.
  await expect.element(page.getByRole('button', { name: 'Labels' })).toBeVisible()
  expect([attachLabel.mock.lastCall, detachLabel.mock.lastCall]).toEqual([
    ['1', 'bug'],
    ['1', 'sync'],
  ])
})

it.each([
  { when: 'until those of the issue have loaded', listIssueLabels: () => new Promise(() => {}), status: 'pending' },
  {
    when: 'if those of the issue can’t be loaded',
    // Rejects only when called. A promise rejected while the table is built would count as an
    // unhandled error.
    listIssueLabels: () => Promise.reject(new Error()),
    status: 'error',
  },
])('shows the labels that the board has, $when', async ({ listIssueLabels, status }) => {
  const Board = ({ children }: { children: ReactNode }) => {
    const cache = useQueryClient()
    // The initializer runs once, before the children render, so the picker finds the issue with
    // `sync` in the cache from its first render.
    useState(() => cache.setQueryData(issueKeys.detail('acme', '1'), { id: '1', labels: labels.slice(1) }))
    return (
      <>
        {children}
        <output>{useQuery(issueLabelsOptions('acme', '1')).status}</output>
      </>
    )
  }
  await show(
    <Board>
      <LabelPicker issueId="1" />
    </Board>,
    { labels, server: { listIssueLabels } },
  )
  // An `output` element has the role `status`. Waiting for it first ensures that the chip is
  // checked in the state which the case names.
  await expect.element(page.getByRole('status')).toHaveTextContent(status)
  await expect.element(page.getByRole('button', { name: 'sync', exact: true })).toBeVisible()
})

it('leads from a skill to the labels of skills', async () => {
  const none = () => Promise.resolve({ labels: [] })
  await show(<LabelPicker skillId="s" defaultOpen />, { server: { listLabels: none, listLabelsForResource: none } })
  await page.getByRole('button', { name: 'Manage labels' }).click()
  expect(went.mock.calls).toEqual([['push', '/acme/settings?tab=labels&scope=skill']])
})

it('lets nothing but colours into the page, and no click on its cross out of it', async () => {
  const [open, remove] = [vi.fn(), vi.fn()]
  // The outer handler counts the clicks that bubble up from the chip, as on a card that opens when
  // clicked.
  const { container } = await show(
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions -- simulates a clickable card
    <div onClick={open}>
      <LabelChip label={{ name: 'odd', color: 'url(https://spy.example)' }} onRemove={remove} />
      <ColorDot color="url(https://spy.example)" />
    </div>,
  )
  const chip = container.querySelector<HTMLElement>('[data-qv=label-chip]')!
  expect([chip.style.getPropertyValue('--label-color'), chip.dataset['palette']]).toEqual(['', undefined])
  // Looks at the style of every element in the container, so it covers the dot as well as the
  // chip.
  expect(container.querySelector('[style*="spy.example"]')).toBeNull()
  await page.getByRole('button').click()
  expect([remove.mock.calls.length, open.mock.calls.length]).toEqual([1, 0])
})
