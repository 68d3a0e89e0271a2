import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { zip } from '@quorvel/workspace-server/testing/zip.ts'
import { describe } from 'vitest'
import { places } from '../../scripts/places.mjs'
import { button, gone, key, main, page, press, says, shown, startAt, step, turn, type } from '../support/steps.ts'

describe('an installed plugin', () => {
  startAt('settings?tab=plugins')
  step('saves its configuration', 'PUT /api/workspaces/:workspaceId/plugins/:installationId/config', async () => {
    await main().getByLabel('Greeting').click()
    await key('End')
    await type(', crew')
    await press('Save configuration')
    await says('Configuration saved')
  })
  step(
    'lets agents use a tool',
    'PUT /api/workspaces/:workspaceId/plugins/:installationId/mcp/:hookKey/tools',
    async () => {
      await main()
        .getByRole('checkbox', { name: /^plan_route/ })
        .click()
      await press('Save approval')
      await says('Approval saved')
    },
  )
  step('turns it off', 'POST /api/workspaces/:workspaceId/plugins/:installationId/disable', () =>
    turn('Use the plugin Site visits'),
  )
  step('turns it on', 'POST /api/workspaces/:workspaceId/plugins/:installationId/enable', () =>
    turn('Use the plugin Site visits'),
  )
  step('shows what another version may do', 'POST /api/workspaces/:workspaceId/plugins/preview', async () => {
    await press('Review and change version')
    await says('Read what it may do')
  })
  step('installs that version', 'POST /api/workspaces/:workspaceId/plugins', async () => {
    await press('Install this version')
    await shown(main().getByRole('heading', { name: 'Site visits Version 1.3.0' }))
  })
  step('uninstalls it', 'DELETE /api/workspaces/:workspaceId/plugins/:installationId', async () => {
    await press('Uninstall Site visits')
    await says('No plugins are installed yet')
  })
})

describe('packages of plugins', () => {
  startAt('settings?tab=plugins')
  step('uploads one', 'POST /api/workspaces/:workspaceId/plugins/packages', async () => {
    const path = join(places.data, 'tides.zip')
    writeFileSync(path, zip({ 'plugin.json': '{"key":"tides","name":"Tides","version":"1","contributes":{}}' }))
    const chooser = page.waitForEvent('filechooser')
    await press('Upload package')
    await (await chooser).setFiles(path)
    await shown(button('Delete the package Tides'))
  })
  step('deletes it', 'DELETE /api/workspaces/:workspaceId/plugins/packages/:packageId', async () => {
    await press('Delete the package Tides')
    await gone(button('Delete the package Tides'))
  })
})
