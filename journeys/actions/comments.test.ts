/*
 * Takes one comment through its whole life, then covers agents that work on issues: a quick
 * action, a comment that did not reach its agent, and a failed attempt to write an issue. The
 * steps of the first group depend on each other, since "First thought" is written once and deleted
 * at the end. Phrases such as "practice:unheard" in the texts bring about the failures that the
 * later steps recover from.
 */
import { describe } from 'vitest'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { callServer } from '../support/call-server.ts'
import {
  button,
  choose,
  confirm,
  dialog,
  gone,
  key,
  main,
  open,
  page,
  press,
  pressOn,
  says,
  server,
  shown,
  startAt,
  step,
  type,
} from '../support/steps.ts'

const composer = () => page.locator('[data-qv=comment-composer]')
/**
 * Takes the last block that contains the text, as the same words may also occur earlier. The match
 * is partial: "First thought" still finds the comment after it has become "First thought,
 * changed".
 */
const comment = (text: string) => main().locator('[data-comment-block]').filter({ hasText: text }).last()
async function write(text: string): Promise<void> {
  await composer().getByRole('textbox').click()
  await type(text)
}

describe('comments', () => {
  startAt('issues/LRK-484')

  const chooseFor = async (text: string, choice: RegExp) => {
    await pressOn(comment(text), 'More actions')
    await choose(choice)
  }
  // The count is part of the name, so this matches while exactly one comment is resolved. The
  // button takes the thread's place and opens it again when clicked.
  const resolved = () => button(/^1 resolved comment/)
  step('writes one', 'POST /api/issues/:id/comments', async () => {
    await write('First thought')
    await key('Control+Enter')
    await shown(comment('First thought'))
  })
  step('reacts to it', 'POST /api/comments/:id/reactions', async () => {
    await pressOn(comment('First thought'), 'Add reaction')
    await press('🎉')
    await shown(button(/🎉/, comment('First thought')))
  })
  step('takes the reaction back', 'DELETE /api/comments/:id/reactions', async () => {
    await press(/🎉/, comment('First thought'))
    await gone(button(/🎉/, comment('First thought')))
  })
  step('resolves its thread', 'POST /api/comments/:id/resolve', async () => {
    await chooseFor('First thought', /^Mark thread as resolved/)
    await shown(resolved())
  })
  step('reopens the thread', 'POST /api/comments/:id/unresolve', async () => {
    // The resolved thread is folded away, so it has to be opened before the menu of its comment
    // can be reached.
    await resolved().click()
    await chooseFor('First thought', /^Reopen thread/)
    await gone(resolved())
  })
  step('edits it', 'PUT /api/comments/:id', async () => {
    await chooseFor('First thought', /^Edit/)
    // Moves the caret to the end of the comment, so that the addition follows the old text.
    await key('Control+End')
    await type(', changed')
    await key('Control+Enter')
    await shown(comment('First thought, changed'))
  })
  step('deletes it', 'DELETE /api/comments/:id', async () => {
    await chooseFor('First thought', /^Delete/)
    await confirm('Delete')
    await gone(comment('First thought'))
  })
})

describe('agents at work on an issue', () => {
  startAt('issues/LRK-484')

  step('runs a quick action', 'POST /api/issues/:id/quick-actions/:quickActionId/run', async () => {
    await press(/^Find the cause/)
    await says('Run queued for Fern')
  })
  step(
    'sends a comment again that the agent has not received',
    'POST /api/issues/:id/tasks/:taskId/supplements/:commentId/retry',
    async () => {
      const agents = await callServer<Agent[]>(server, 'GET /api/agents')
      // Creates an issue that is assigned to Fern from the start. "practice:long" in its title
      // keeps the run going long enough for a comment to be sent meanwhile. Only the identifier is
      // kept, as the page's address needs no more.
      const { identifier } = await callServer<Issue>(server, 'POST /api/issues', {
        title: 'Try the phones practice:long',
        status: 'todo',
        assignee_type: 'agent',
        assignee_id: agents.find(({ name }) => name === 'Fern')!.id,
      })
      await open(`issues/${identifier}`)
      await shown(button('Fern is working'))
      await write('Mind the tests practice:unheard')
      // The composer names Fern once the comment is going to be addressed to that agent. Sending
      // before this could post a plain comment, and there would be no failed delivery to repeat.
      await shown(button(/^Fern: /, composer()))
      await key('Control+Enter')
      await press('Try again', page.getByRole('alert'))
      await shown(comment('Mind the tests'))
    },
  )
})

describe('an issue that an agent writes from a comment', () => {
  startAt('issues/LRK-482')
  step('asks the agent again after it has failed', 'POST /api/tasks/:id/retry-source-context', async () => {
    await pressOn(main().locator('[data-comment-block]').first(), 'More actions')
    await choose('Create sub-issue…')
    await press('Ask an agent', dialog())
    // Typing goes to whatever has the focus, so the step waits until the prompt itself has it.
    await shown(dialog().getByRole('textbox', { name: 'Prompt' }).and(page.locator(':focus')))
    await type('Write it down practice:fail')
    await key('Alt+1')
    await key('Control+Enter')
    await says(/^Sent\./)
    // The failure is reported in the inbox. The entry is found by the prompt's text, and opening
    // it gives access to the retry.
    await page.getByRole('region', { name: 'Inbox' }).getByRole('listitem').filter({ hasText: 'Write it down' }).click()
    await press('Let the agent try again')
    await says('The agent tries again')
  })
})
