/*
 * Checks the field components and text helpers of projects in a real browser. Components that need
 * the app's surroundings are rendered inside `InWindow`, and small wrappers such as `Branch` and
 * `Folder` hold the state that a controlled field expects from its parent. The tests then work
 * through roles, accessible names and the keyboard, so a changed English label can break them.
 */
import { addDaysDateOnly } from '@quorvel/core/lib/dates.ts'
import type { LocalDirectoryMode, WorktreeObstacle } from '@quorvel/core/projects/project-resources.ts'
import { useState } from 'react'
import { page, userEvent } from 'vitest/browser'
import { expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { InWindow } from '../../actors/actors.test-support.tsx'
import { useProjectStatusLabels } from '../components/project-status-config.ts'
import { GithubRefField, githubRefHasError } from './github-ref-field.tsx'
import { githubShortLabel, midTruncate } from './github-short-label.ts'
import { LocalDirectoryModeOptions } from './local-directory-mode-options.tsx'
import { ProjectDueDatePicker, ProjectStartDatePicker } from './project-date-pickers.tsx'
import { useFormatRelativeDate } from './use-format-relative-date.ts'

/**
 * Long enough to force a cut: 30 characters, a slash and "repository" make 41. The expected label
 * has 20 + 1 + 8 + 1 + 10 = 40.
 */
const owner = 'o'.repeat(30)

// The first rows drop the host, `.git` and anything after the repository. The last four must come
// back unchanged: a GitHub address without a repository, two addresses on another host, and plain
// text.
it.each([
  ['git@github.com:owner/repo.git', 'owner/repo'],
  ['https://github.com/owner/repo/tree/main', 'owner/repo'],
  ['https://www.github.com/owner/repo.git', 'owner/repo'],
  [`https://github.com/${owner}/repository`, `${'o'.repeat(20)}…${'o'.repeat(8)}/repository`],
  ['https://github.com/owner', 'https://github.com/owner'],
  ['https://code.example/owner/repo', 'https://code.example/owner/repo'],
  ['git@code.example:owner/repo.git', 'git@code.example:owner/repo.git'],
  ['no address', 'no address'],
])('shortens the address %s to %s', (url, label) => expect(githubShortLabel(url)).toBe(label))

it('cuts a text in its middle', () => {
  expect(midTruncate('x'.repeat(40))).toHaveLength(40)
  // The limit includes the ellipsis: 6 leaves 5 letters, of which 3 come from the start and 2 from
  // the end.
  expect(midTruncate('abcdefghij', 6)).toBe('abc…ij')
})

function Branch({ onSubmit }: { onSubmit: () => void }) {
  const [value, setValue] = useState('')
  return (
    <InWindow>
      <GithubRefField value={value} onChange={setValue} onSubmit={onSubmit} />
    </InWindow>
  )
}

it('says why a branch can’t be used', async () => {
  const onSubmit = vi.fn()
  await render(<Branch onSubmit={onSubmit} />)
  const field = page.getByRole('textbox', { name: 'Branch' })
  await expect.element(field).toHaveAccessibleDescription(/default branch/)
  // The values sit next to the limits: 39 characters are still a branch name while 40 hexadecimal
  // ones are a commit, even with spaces around them, and 256 is one more than allowed.
  const cases: [string, RegExp][] = [
    ['release/2026-09', /default branch/],
    ['a'.repeat(39), /default branch/],
    [` ${'a'.repeat(40)} `, /This is a commit/],
    ['a'.repeat(256), /at most 255/],
    ['two words', /no spaces/],
    ['main..next', /dots and slashes/],
  ]
  for (const [value, note] of cases) {
    await field.fill(value)
    await expect.element(field).toHaveAccessibleDescription(note)
    // The expectation is derived from the note: the hint about the default branch means the value
    // is accepted. A new refusal whose pattern contains "default" would be misread here.
    const isRefused = !/default/.test(note.source)
    expect([githubRefHasError(value), field.element().getAttribute('aria-invalid')]).toEqual([
      isRefused,
      String(isRefused),
    ])
  }
  // The field still holds `main..next`, so Enter calls `onSubmit` even for a refused value. The
  // single call also proves that filling in the values submitted nothing.
  await userEvent.keyboard('{Enter}')
  expect(onSubmit).toHaveBeenCalledOnce()
})

function Folder({
  initial = 'in_place',
  unavailableReason,
}: {
  initial?: LocalDirectoryMode
  unavailableReason?: WorktreeObstacle
}) {
  const [mode, setMode] = useState(initial)
  return (
    <InWindow>
      <LocalDirectoryModeOptions value={mode} onChange={setMode} {...{ unavailableReason }} />
    </InWindow>
  )
}
const option = (name: string) => page.getByRole('radio', { name })

it('lets people choose by keyboard how agents use a folder', async () => {
  await render(<Folder />)
  await userEvent.tab()
  await expect.element(option('Work in this folder')).toHaveFocus()
  await userEvent.keyboard('{ArrowDown}')
  await expect.element(option('Work in a separate copy')).toBeChecked()
  // There are two options, so the second press wraps around from the last to the first.
  await userEvent.keyboard('{ArrowDown}')
  await expect.element(option('Work in this folder')).toBeChecked()
})

it('says why agents can’t have a copy of a folder', async () => {
  await render(<Folder unavailableReason="not_git" />)
  await expect.element(option('Work in a separate copy')).toBeDisabled()
  await expect.element(option('Work in a separate copy')).toHaveAccessibleDescription(/not in a git repository/)
})

it('lets the keyboard leave a way to use a folder that is no longer offered', async () => {
  await render(<Folder initial="worktree" unavailableReason="server_outdated" />)
  // The selected option is the disabled one, so Tab has to reach the other option for Enter to
  // select it.
  await userEvent.tab()
  await userEvent.keyboard('{Enter}')
  await expect.element(option('Work in this folder')).toBeChecked()
})

it('changes the days of a project, and points out only a due date that has passed', async () => {
  const onUpdate = vi.fn()
  // Both pickers get yesterday, so only the kind of date can explain why one is marked and the
  // other isn't.
  const past = addDaysDateOnly(-1)
  await render(
    <InWindow>
      <ProjectStartDatePicker startDate={past} onUpdate={onUpdate} />
      <ProjectDueDatePicker dueDate={past} onUpdate={onUpdate} />
    </InWindow>,
  )
  const [start, due] = page.getByRole('button').elements()
  const isOverdue = (element?: Element) => element?.querySelector('.text-destructive') !== null
  expect([isOverdue(start), isOverdue(due)]).toEqual([false, true])
  await page.getByRole('button').nth(0).click()
  await page.getByRole('option', { name: 'No start date' }).click()
  // Clearing sends null and not undefined, in a patch without the due date.
  expect(onUpdate.mock.calls).toEqual([[{ start_date: null }]])
})

/**
 * Hooks need a component to run in, so this one joins their results into a single text. The status
 * label is appended to be checked along the way.
 */
function Ages({ times }: { times: string[] }) {
  const format = useFormatRelativeDate()
  const labels = useProjectStatusLabels()
  return <p>{times.map(format).concat(labels['in_progress']!).join('|')}</p>
}

// Full days of 24 hours count, not calendar days: 23 hours are "Today" and 47 are "1 day ago". A
// time 5 hours ahead is also "Today", and 65 days become 2 months. The text "soon" is no date and
// gives an empty string, hence the two bars in a row.
it('tells how long ago something was, in days and months', async () => {
  const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString()
  await render(
    <InWindow>
      <Ages times={[...[-5, 23, 47, 29 * 24 + 1, 65 * 24].map(hoursAgo), 'soon']} />
    </InWindow>,
  )
  await expect.element(page.getByText('Today|Today|1 day ago|29 days ago|2 months ago||In progress')).toBeVisible()
})
