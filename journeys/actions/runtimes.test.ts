import { beforeAll, describe } from 'vitest'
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
  says,
  shown,
  startAt,
  step,
  type,
  write,
} from '../support/steps.ts'

const row = (name: string) => main().getByRole('row', { name: new RegExp(`^${name}`) })
const openMachine = async (name: string) => {
  await open('runtimes')
  await row(name).click()
  await shown(main().getByRole('region', { name: 'Runtimes' }))
}
const chooseFor = async (runtime: string, action: RegExp) => {
  await press('Runtime actions', row(runtime))
  await choose(action)
}
const makePrivate = async (runtime: string) => {
  await press(/^Access/, row(runtime))
  await choose('Private')
}
const isPrivate = (runtime: string) => shown(row(runtime).getByRole('button', { name: 'Access: Private' }))

// Plays the host of releases, because tests have no network. The first machine's page already asks for the latest one.
beforeAll(() => page.route('**/releases/latest', (route) => route.fulfill({ json: { tag_name: 'v1.12.0' } })))

describe('a machine’s runtimes', () => {
  step('makes one private', 'PATCH /api/runtimes/:id', async () => {
    await openMachine('tower')
    await makePrivate('Codex')
    await isPrivate('Codex')
  })
  step('deletes one', 'DELETE /api/runtimes/:id', async () => {
    await chooseFor('Kimi', /^Delete/)
    await press('Delete runtime')
    await gone(row('Kimi'))
  })
})

describe('a machine’s command-line tool', () => {
  step('updates it once the machine’s run has ended', 'POST /api/runtimes/:id/updates', async () => {
    await openMachine('build-02')
    await press('Update', main())
    await shown(button('Cancel update'))
  })
  step('cancels the update', 'POST /api/runtimes/:id/updates/:updateId/cancel', async () => {
    await press('Cancel update')
    await shown(main().getByText('→ v1.12.0 available'))
  })
})

describe('runtimes that others’ agents use', () => {
  step('takes one away from them', 'POST /api/runtimes/:id/revoke-workspace-access', async () => {
    await openMachine('Mac mini')
    await makePrivate('Claude')
    await dialog().getByRole('checkbox').click()
    await press('Restrict access')
    await isPrivate('Claude')
  })
  step('deletes one', 'POST /api/runtimes/:id/unbind-and-delete', async () => {
    await openMachine('Ana’s old laptop')
    await chooseFor('Practice runtime', /^Delete/)
    await dialog().getByRole('checkbox').click()
    await press(/^Delete runtime/)
    await shown(main().getByText('Machine not found'))
  })
})

describe('Codex threads', () => {
  step('reads one', 'POST /api/runtimes/:id/codex-sessions/requests', async () => {
    await openMachine('Mac mini')
    await row('Codex').getByText('Codex', { exact: true }).click()
    await press('Open', main().getByRole('region', { name: 'Codex threads' }))
    await press(/^Sync after a long flight/, main())
    await shown(main().getByText('Practice answer'))
  })
  step('shares it', 'PUT /api/runtimes/:id/codex-sessions/bindings/:threadId', async () => {
    await press('Share with workspace')
    await shown(main().getByRole('button', { name: 'Stop sharing' }))
  })
})

describe('custom runtimes', () => {
  step('creates one', 'POST /api/workspaces/:workspaceId/runtime-profiles', async () => {
    await openMachine('build-02')
    await press('Add custom runtime')
    await press('Claude')
    await type('Night owl')
    await write('Command line', 'claude --calm')
    await press('Create runtime')
    await shown(row('Night owl'))
  })
  step('renames it', 'PATCH /api/workspaces/:workspaceId/runtime-profiles/:profileId', async () => {
    await chooseFor('Night owl', /^Edit/)
    await write('Name', 's')
    await press('Save')
    await shown(row('Night owls'))
  })
  step('deletes it', 'DELETE /api/workspaces/:workspaceId/runtime-profiles/:profileId', async () => {
    await chooseFor('Night owl', /^Delete/)
    await press('Delete custom runtime')
    await gone(row('Night owl'))
  })
})

describe('cloud machines', () => {
  startAt('runtimes')
  step('starts one', 'POST /api/cloud-runtime/nodes', async () => {
    await press('Add runtime')
    await choose(/^Cloud runtime/)
    await write('Name', 'Night builds')
    await press('Start')
    await shown(dialog().getByText('launching'))
  })
  step('deletes it', 'DELETE /api/cloud-runtime/nodes/:instanceId', async () => {
    page.once('dialog', (question) => void question.accept())
    await press('Delete machine')
    await shown(dialog().getByText('No cloud machines yet'))
    await key('Escape')
  })
})

describe('Qoder’s cloud', () => {
  startAt('runtimes')
  step('looks up the environments', 'POST /api/workspaces/:workspaceId/qoder/environments', async () => {
    await press('Add runtime')
    await choose(/^Qoder/)
    await write('Access token', 'pt-practice')
    await dialog().getByRole('combobox').click()
    await pick('Standard')
  })
  step('connects it', 'PUT /api/workspaces/:workspaceId/qoder', async () => {
    await press('Connect Qoder')
    await row('Qoder').click()
    await shown(button('Pause', main()))
  })
  step('checks the connection', 'POST /api/workspaces/:workspaceId/qoder/check', async () => {
    await press('Check')
    await says('The connection works')
  })
  step('pauses it', 'POST /api/workspaces/:workspaceId/qoder/stop', async () => {
    await press('Pause')
    await confirm('Pause')
    await shown(button('Resume'))
  })
  step('resumes it', 'POST /api/workspaces/:workspaceId/qoder/resume', async () => {
    await press('Resume')
    await shown(button('Pause'))
  })
  step('disconnects it', 'POST /api/workspaces/:workspaceId/qoder/disconnect', async () => {
    await press('Disconnect…')
    await confirm('Disconnect')
    await gone(button('Pause'))
  })
})
