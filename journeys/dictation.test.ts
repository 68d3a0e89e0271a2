import { mkdirSync, symlinkSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { say, wavOf } from '@quorvel/workspace-server/speech-models/practice-speech.ts'
import { expect, test } from 'vitest'
import { places } from '../scripts/places.mjs'
import { startApplication } from './support/application.ts'
import { installApplication } from './support/installed.ts'
import { startServer } from './support/server.ts'

/** The speech engine as packaging would place it. */
function bringEngine(home: string) {
  const ofPackage = createRequire(createRequire(import.meta.url).resolve('sherpa-onnx-node'))
  const engine = dirname(ofPackage.resolve(`sherpa-onnx-${process.platform}-${process.arch}/sherpa-onnx.node`))
  mkdirSync(join(home, 'application/resources'), { recursive: true })
  symlinkSync(engine, join(home, 'application/resources/voice-engine'))
}

test('what is said becomes a comment, with a model that is fetched when it is first needed', async () => {
  const home = join(process.env['QUORVEL_STATE'] ?? places.data, 'home-of-dictation')
  const main = await installApplication(home)
  bringEngine(home)
  const sound = join(home, 'speech.wav')
  writeFileSync(sound, wavOf(say('hello', 'um', 'dev', 'ops')))
  const server = await startServer()
  const switches = `--use-fake-device-for-media-stream --use-file-for-fake-audio-capture=${sound}%noloop`
  const application = await startApplication({
    server,
    home,
    main,
    environment: { QUORVEL_SPEECH_HUB: `${server.url}/speech-hub`, DESKTOP_SHELL_SWITCHES: switches },
  })
  const page = await application.window()
  await page.getByRole('button', { name: 'Account' }).waitFor()
  await page.evaluate(() =>
    dispatchEvent(new CustomEvent('quorvel:navigate', { detail: { path: '/larkfield/issues/LRK-471' } })),
  )
  const composer = page.locator('[data-qv=comment-composer]')
  await composer.getByRole('button', { name: /^Dictate/ }).click()
  const dialog = page.getByRole('dialog', { name: 'Speak instead of typing' })
  await dialog.getByRole('button', { name: 'Download' }).first().click()
  await dialog.getByRole('button', { name: 'Start dictating' }).click()
  await composer.getByText('0:03').waitFor()
  await page.keyboard.press('Enter')
  await page.getByRole('main').getByText('hello dev ops').first().waitFor()

  const headers = { authorization: `Bearer ${server.token}`, 'x-workspace-slug': 'larkfield' }
  const answer = await fetch(`${server.url}/api/issues/LRK-471/comments`, { headers })
  expect(JSON.stringify(await answer.json())).toContain('hello dev ops')
})
