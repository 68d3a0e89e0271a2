/*
 * Walks through an agent's pages in the browser: skills, tool servers, variables, apps, runs, name
 * and archive, then the creation of a new agent and the assistant's first chat. Each step names
 * the API route it is about and ends by acting on the page or waiting for a visible result. Steps
 * in a group run in order and often continue on the page that the previous one left open, so they
 * can't be moved or run alone freely.
 */
import { describe } from 'vitest'
import type { Agent } from '@quorvel/core/types/agent.ts'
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
  pick,
  press,
  pressOn,
  reload,
  says,
  server,
  shown,
  startAt,
  step,
  turn,
  type,
  write,
} from '../support/steps.ts'

/**
 * The address needs the agent's id, so it is looked up by name first. The name must be exactly
 * "Fern": once the step below has renamed the agent to "Fern Two", `find` returns undefined and
 * reading its id throws. Groups that call this have to come before the renaming.
 */
const openFern = async () => {
  const agents = await callServer<Agent[]>(server, 'GET /api/agents')
  await open(`agents/${agents.find(({ name }) => name === 'Fern')!.id}`)
}
const openSettings = async (tab: string) => {
  await openFern()
  await press('All settings')
  await page.getByRole('tab', { name: tab }).click()
}

describe('an agent’s skills', () => {
  step('removes one', 'DELETE /api/agents/:id/skills/:skillId', async () => {
    await openFern()
    await press('Remove the skill field-notes', main())
    await gone(main().getByText('field-notes'))
  })
  // Relies on the removal above, since field-notes has to be available for adding again. The
  // button counts the choice, so "Add 1 skill" matches while exactly one is selected.
  step('adds it again', 'POST /api/agents/:id/skills', async () => {
    await openSettings('Skills')
    await press('Add skills')
    await press(/^field-notes/, dialog())
    await press('Add 1 skill')
    await shown(page.getByRole('switch', { name: 'Use the skill field-notes' }))
  })
  // Opens nothing itself: it and the next step use the Skills tab that the step before left open.
  step('turns one off', 'PUT /api/agents/:id/skills/:skillId/enabled', () => turn('Use the skill plain-words'))
  step('turns one of the machine off', 'PUT /api/agents/:id/runtime-skills', () =>
    turn('Use the machine’s skill german-tone'),
  )
})

describe('an agent’s tool servers', () => {
  // A function, so that the locator is built when a step asks for it and not while the steps are
  // being declared.
  const maps = () => page.getByRole('switch', { name: 'Use the tool server maps' })
  step('turns one on', 'PUT /api/agents/:id/mcp-servers/:serverId/enabled', async () => {
    await openSettings('Tool servers')
    await turn('Use the tool server maps')
  })
  step('removes it', 'DELETE /api/agents/:id/mcp-servers/:serverId', async () => {
    await press('Remove the tool server maps from the agent')
    await gone(maps())
  })
  // Needs the removal before it: the switch that is awaited at the end was gone until now.
  step('adds it from the workspace', 'POST /api/agents/:id/mcp-servers', async () => {
    await press('Add from workspace')
    await choose(/^maps/)
    await shown(maps())
  })
})

describe('an agent’s environment variables and apps', () => {
  step('adds a variable', 'PUT /api/agents/:id/env', async () => {
    await openSettings('Environment variables')
    await press('Show and edit')
    await press('Add', dialog())
    await type('COLOUR')
    await key('Tab')
    await type('blue')
    await press('Save')
    await says('Variables saved')
  })
  step('lets the agent use an app', 'PUT /api/agents/:id/apps', async () => {
    await openSettings('Connected apps')
    await turn('Use Practice mail')
  })
  step('allows agents to use all apps', 'PUT /api/apps/settings', async () => {
    // Restricts the workspace to an empty list of apps, directly on the server. Without this there
    // might be no restriction for the page to lift, and the button "Allow all apps" would have
    // nothing to do.
    await callServer(server, 'PUT /api/apps/settings', { catalog_mode: 'allowlist', allowed_toolkits: [] })
    await reload() // no event tells of the change
    await openSettings('Connected apps')
    await press('Allow all apps')
    await confirm('Allow all apps')
    await gone(page.getByText('Agents can use only some of the apps'))
  })
})

describe('the list of agents', () => {
  startAt('agents')
  // The message is matched with its count, so Fern must have exactly one run to stop at this
  // point.
  step('stops all runs of one', 'POST /api/agents/:id/tasks/cancel', async () => {
    await pressOn(main().getByRole('row', { name: /^Fern/ }), 'More actions')
    await choose('Stop all runs')
    await press('Stop runs')
    await says('1 run stopped')
  })
})

describe('an agent', () => {
  step('gets another name', 'PATCH /api/agents/:id', async () => {
    await openSettings('General')
    await page.getByLabel('Name', { exact: true }).click()
    // End puts the caret behind the present name, so typing " Two" turns "Fern" into "Fern Two"
    // instead of splitting it. Tab then leaves the field before Escape is pressed, and the heading
    // in the main area shows the new name.
    await key('End')
    await type(' Two')
    await key('Tab')
    await key('Escape')
    await shown(main().getByRole('heading', { name: 'Fern Two' }))
  })
  step('is archived', 'POST /api/agents/:id/archive', async () => {
    await press('More actions', main())
    await choose('Archive')
    await confirm('Archive')
    await shown(button('Restore'))
  })
  // Starts from the archived agent that the previous step left on the page, and puts it back into
  // use.
  step('is restored', 'POST /api/agents/:id/restore', async () => {
    await press('Restore')
    await gone(button('Restore'))
  })
})

describe('a new agent that is described in a conversation', () => {
  startAt('agents/new')
  step('begins the conversation', 'POST /api/agent-builder/sessions', async () => {
    await main().getByRole('searchbox').click()
    await type('practice')
    await press(/^Practice/, main())
    await press('Next')
    await press('Describe it in a conversation')
    await shown(main().getByRole('heading', { name: 'Agent builder' }))
  })
  // Fills the form beside the conversation that the first step began, so it has no navigation of
  // its own.
  step('names the agent', 'PUT /api/agent-builder/sessions/:id/draft', () => write('Name', 'Scout'))
  step('chooses another runtime', 'PATCH /api/agent-builder/sessions/:id/runtime', async () => {
    await press(/^Practice runtime/, main().getByRole('group', { name: 'Runtime' }))
    await pick(/^Claude/)
    await shown(main().getByText('Claude (tower)'))
  })
})

describe('the assistant', () => {
  startAt('runtimes')
  step('begins a first chat', 'POST /api/chat/sessions/:id/onboarding', async () => {
    await press('Set up Orsa')
    await press('Set up Orsa', dialog())
    await says('Getting started')
  })
})
