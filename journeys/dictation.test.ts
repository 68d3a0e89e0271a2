/*
 * Dictates into a comment, into a new issue and into a draft, with a sound file in place of the
 * microphone. The speech engine, the file and the start options are prepared first; the model is
 * then downloaded from within the application and serves the later recordings too. Both starts of
 * the application share one home directory and one server, so the second can show the draft that
 * the first left behind.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { say, wavOf } from '@quorvel/workspace-server/speech-models/practice-speech.ts'
import { expect, test } from 'vitest'
import { startApplication } from './support/application.ts'
import { installApplication } from './support/installed.ts'
import { goTo } from './support/navigation.ts'
import { callServer } from './support/call-server.ts'
import { startServer } from './support/server.ts'
import { installSpeechEngine } from './support/speech-engine.ts'

/** Matches five seconds or more, because a slow machine can skip the display of some seconds. */
const fiveSeconds = /^0:(0[5-9]|[1-5]\d)$/

test('speech becomes a comment and an issue, with a model that is downloaded on first use', async () => {
  const { home, main } = await installApplication()
  installSpeechEngine(home)
  const sound = join(home, 'speech.wav')
  // Each word is repeated, because on a slow machine the recording starts late and misses the first ones.
  writeFileSync(sound, wavOf(say('hello', 'um', 'hello', 'um', 'dev', 'ops')))
  const server = await startServer()
  const hub = `${server.url}/speech-hub`
  // The same options serve both starts. The ending "%noloop" makes Chromium play the sound once
  // and not over and over.
  const options = {
    server,
    home,
    main,
    environment: {
      // The first mirror interrupts each download, so the second one must continue it.
      QUORVEL_SPEECH_HUB: `${hub}/cut ${hub}`,
      DESKTOP_SHELL_SWITCHES: `--use-fake-device-for-media-stream --use-file-for-fake-audio-capture=${sound}%noloop`,
    },
  }
  const application = await startApplication(options)
  const page = await application.window()
  await goTo(page, '/larkfield/settings?tab=voice-input')
  // The sound says "dev" and "ops" as separate words. This entry supplies the spelling "DevOps",
  // which the later checks look for.
  await page.getByRole('textbox', { name: 'Your words' }).fill('DevOps')
  await page.keyboard.press('Enter')

  await goTo(page, '/larkfield/issues/LRK-471')
  const composer = page.locator('[data-qv=comment-composer]')
  await composer.getByRole('button', { name: /^Dictate/ }).click()
  const setup = page.getByRole('dialog', { name: 'Speak instead of typing' })
  await setup.getByRole('button', { name: 'Download' }).first().click()
  await setup.getByRole('button', { name: 'Start dictating' }).click()
  // The pattern accepts 0:05 to 0:59, so the recording goes on long enough to hear several of the
  // words before Enter ends it.
  await composer.getByText(fiveSeconds).waitFor()
  await page.keyboard.press('Enter')
  await page.getByRole('main').getByText('DevOps').first().waitFor()
  expect(JSON.stringify(await callServer(server, 'GET /api/issues/LRK-471/comments'))).toContain('DevOps')

  await page.getByRole('button', { name: 'New issue' }).last().click()
  const dialog = page.getByRole('dialog', { name: 'New issue' })
  // Leaves the mouse button pressed, so whoever calls this must release it with mouse.up.
  const hold = async () => {
    await dialog.getByRole('button', { name: /^Dictate/ }).hover()
    await page.mouse.down()
    await dialog.getByText('Release to insert').waitFor()
  }
  // The first hold is given up with Escape while the button is still down. The second must then
  // work as if the first had not happened.
  await hold()
  await page.keyboard.press('Escape')
  await page.mouse.up()
  await hold()
  await dialog.getByText(fiveSeconds).waitFor()
  await page.mouse.up()
  await dialog.getByRole('textbox', { name: 'Description' }).getByText('DevOps').waitFor()

  // Quitting during a recording adds its text to the draft.
  await dialog.getByRole('button', { name: /^Dictate/ }).click()
  await dialog.getByText(fiveSeconds).waitFor()
  await application.quit()
  const next = await (await startApplication(options)).window()
  await next.getByRole('button', { name: 'New issue' }).last().click()
  // "DevOps" has to occur twice, once from the held dictation and once from the recording that the
  // quit cut short. A single one would mean that either text was lost.
  await next
    .getByRole('textbox', { name: 'Description' })
    .getByText(/DevOps.*DevOps/)
    .waitFor()
})
