import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { startApplication } from './support/application.ts'
import { installApplication } from './support/installed.ts'
import { goTo } from './support/navigation.ts'
import { profileOf } from './support/profile.ts'
import { startReleases } from './support/releases.ts'
import { startServer } from './support/server.ts'
import { until } from './support/until.ts'

async function start(toolVersion?: string) {
  const { home, main } = await installApplication(toolVersion)
  return { home, main, server: await startServer(), releases: await startReleases(join(home, 'releases')) }
}

test('without a tool it downloads one, but none that differs from its published digest', async () => {
  const { home, main, server, releases } = await start()
  await releases.publishTool('1.3.0')
  releases.disturb('checksums.txt', 'wrong digest')
  const environment = { DESKTOP_SHELL_HOSTS: releases.hosts }
  const application = await startApplication({ home, main, server, daemon: true, environment })
  const page = await application.window()
  await until('the refused download', () => application.log.includes('checksum mismatch for quorvel-cli-1.3.0'))
  await goTo(page, '/larkfield/runtimes/local%3Aplaceholder')
  const retry = page.getByRole('button', { name: 'Retry setup' })
  await retry.waitFor()
  expect(existsSync(join(application.userData, 'bin/quorvel'))).toBe(false)

  releases.disturb('.tar.gz', 'half a body')
  await retry.click()
  await until('the broken download', () => application.log.split('CLI auto-install failed').length > 2)
  releases.disturb()
  await until('a second try', async () => {
    // The button disappears while the tool is being installed, and returns if that failed.
    if (await retry.isVisible()) await retry.click({ timeout: 2000 }).catch(() => {})
    return existsSync(join(application.userData, 'bin/quorvel'))
  })
  // The daemon was running before the update, so it must restart automatically.
  await until('the daemon', async () => (await profileOf(home).health())?.['cli_version'] === '1.3.0')
})

test('installs a newer release of itself, and none that was changed on its way', async () => {
  const { home, main, server, releases } = await start('1.2.0')
  const installed = join(home, 'Dravik.AppImage')
  writeFileSync(installed, 'the old version')
  const resources = join(home, 'resources')
  mkdirSync(resources)
  writeFileSync(
    join(resources, 'app-update.yml'),
    'provider: generic\nurl: https://quorvel.example/quorvel/downloads/desktop\nupdaterCacheDirName: dravik-updater\n',
  )
  releases.disturb('latest-linux', 503)
  const environment = {
    APPIMAGE: installed,
    DESKTOP_SHELL_HOSTS: releases.hosts,
    DESKTOP_SHELL_RESOURCES: resources,
    XDG_CACHE_HOME: join(home, '.cache'),
  }
  const application = await startApplication({ home, main, server, packaged: true, environment })
  const page = await application.window()
  const check = () => page.evaluate(() => window.updater?.checkForUpdates())
  expect(await check()).toMatchObject({ ok: false, reason: 'unavailable' })

  releases.publishUpdate('1.3.0', `#!/bin/sh\necho "1.3.0 runs" > "${join(home, 'ran')}"\n`)
  releases.disturb('.AppImage', 'half a body')
  expect(await check()).toMatchObject({ ok: true, latestVersion: '1.3.0', available: true })
  await until('the failed download', async () =>
    page.evaluate(async () => (await window.updater?.getDownloadState())?.status === 'error'),
  )
  releases.disturb()
  await check()
  await page.getByText('1.3.0').first().waitFor()
  expect(readFileSync(installed, 'utf8')).toBe('the old version')
  await page.evaluate(() => void window.updater?.installUpdate())
  await until('the new version to run', () => existsSync(join(home, 'ran')))
  expect(readFileSync(installed, 'utf8')).toContain('1.3.0 runs')
})
