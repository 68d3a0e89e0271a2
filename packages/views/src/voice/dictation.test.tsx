/*
 * Drives dictation through real composers in a browser, with the microphone, the speech engine and
 * the history replaced by fakes. The model list comes from a fake desktop bridge on `window`,
 * while recording and transcription go through `setVoiceRuntime`. Tests steer the fakes through
 * shared mutable objects and mocks, which are set back before each test because the dictation
 * session lives in module state and outlasts a render. Most tests start a recording with the
 * microphone button, end it by key, button or unmounting, and check where the text went.
 */
import '@quorvel/ui/styles.css'
import type { VoiceModelsSnapshot, VoiceModelState, VoiceTranscribeResult } from '@quorvel/core/desktop/bridge.ts'
import type { SendChat } from '@quorvel/core/chat/chat-controller.ts'
import { createShortcutChord } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import { useShortcutStore } from '@quorvel/core/shortcuts/shortcut-store.ts'
import { useVoiceSettingsStore } from '@quorvel/core/voice/voice-settings.ts'
import { Toaster } from '@quorvel/ui/components/sonner.tsx'
import { useRef, useState, type ReactNode } from 'react'
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { ChatInput } from '../chat/composer/chat-input.tsx'
import { openChats } from '../chat/sending/chat-sending.test-support.tsx'
import { stillNavigation } from '../testing/still-navigation.ts'
import { testCache } from '../testing/test-cache.ts'
import { WindowProviders } from '../testing/window-providers.tsx'
import { useComposerVoice } from './composer-voice.ts'
import { cancelVoice, setVoiceRuntime } from './dictation.ts'
import { VoiceRecorderError, type VoiceFailure } from './microphone.ts'
import { VoiceMicButton } from './voice-mic-button.tsx'
import { VoiceOverlays } from './voice-overlays.tsx'
import { VoiceStrip } from './voice-strip.tsx'

/**
 * Lacks a status on purpose of reuse: the bridge and `have` add the one that they need.
 */
const model = {
  id: 'small',
  name: 'Small',
  author: 'Somebody',
  licenseUrl: 'https://model.example',
  languages: ['en'],
  languageHint: false,
  sizeBytes: 100,
  receivedBytes: 0,
}
/**
 * Does nothing until the app subscribes through `onModelsChanged`, which puts the app's listener
 * here. Calling `have` before that has no effect.
 */
let announce = (_snapshot: VoiceModelsSnapshot) => {}
const have = (status: VoiceModelState['status']) => announce({ engineAvailable: true, models: [{ ...model, status }] })
/**
 * Reports the download as running within the same call, so the dialog can change between the two
 * clicks of a double click.
 */
const downloadModel = vi.fn(() => have('downloading'))
const cancelDownload = vi.fn()
// Set while the module loads, before a test renders anything that looks for the bridge.
Object.assign(window, {
  desktopAPI: {
    voice: {
      listModels: async () => ({ engineAvailable: true, models: [{ ...model, status: 'ready' }] }),
      onModelsChanged: (hear: typeof announce) => void (announce = hear),
      // Stays empty because the runtime set in `beforeEach` does the transcribing.
      transcribe: () => {},
      downloadModel,
      cancelDownload,
    },
  },
})

/**
 * `fails` is read when a recording starts and `isHeard` when it finishes, so a test can change
 * them between two attempts. `isOpen` tells whether the fake microphone was left open.
 */
const audio = { fails: null as VoiceFailure | null, isHeard: true, isOpen: false }
const transcribe = vi.fn<() => Promise<VoiceTranscribeResult>>()
/**
 * While `isReady` is false, the composer below refuses text, like one whose editor is still
 * mounting.
 */
const editor = { isReady: true }
/**
 * The resolved value is the id of the history entry, which later calls of `update` must carry.
 */
const saved = vi.fn(async () => 'entry')
const update = vi.fn()

beforeEach(() => {
  // Ends what the previous test left running. Discarding a leftover take also closes the fake
  // microphone, so the reset below can leave out `isOpen`.
  cancelVoice()
  Object.assign(audio, { fails: null, isHeard: true })
  editor.isReady = true
  // The reset also removes promises that an earlier test left as the answer. The text is raw on
  // purpose: with the settings below, "um hello dev ops" must come out as "hello DevOps".
  transcribe.mockReset().mockResolvedValue({ ok: true, text: 'um hello dev ops' })
  update.mockClear()
  useVoiceSettingsStore.getState().update({ activation: 'auto', vocabulary: ['DevOps'], removeFillers: true })
  setVoiceRuntime({
    prepare: () => {},
    transcribe,
    history: { save: saved, update },
    // Ignores the callbacks that it is given, so no meter levels arrive and no time limit ends a
    // recording.
    record: () => ({
      start: async () => {
        // The class matters: the session takes the reason from a `VoiceRecorderError` and turns
        // other errors into a plain "failed".
        if (audio.fails) throw new VoiceRecorderError(audio.fails)
        audio.isOpen = true
      },
      finish: async () => {
        audio.isOpen = false
        // 900 ms is above `HOLD_MS` (350). A silent recording shorter than that would end without
        // a message, as an accidental press, and the "Nothing was heard" case could not be
        // reached.
        return { blob: new Blob(['sound']), durationMs: 900, heardSpeech: audio.isHeard }
      },
      discard: () => (audio.isOpen = false),
    }),
  })
})

/**
 * The least that a composer has to provide: a root element, a place for text, and the functions
 * that dictation calls.
 */
function Composer({ name }: { name: string }) {
  const [text, setText] = useState('')
  const [sent, setSent] = useState('')
  const textRef = useRef<HTMLOutputElement>(null)
  const voice = useComposerVoice({
    insert: (said) => {
      if (!editor.isReady) return false
      // Appends to the current text, so a second dictation adds to the first.
      setText((before) => before + said)
      return true
    },
    submit: () => setSent('sent'),
    // Moves the focus into the section. Without it, Enter and Escape would not count as pressed in
    // the recording composer. The `tabIndex` makes the output focusable.
    activate: () => textRef.current?.focus(),
  })
  return (
    <section aria-label={name} ref={voice.rootRef} onFocusCapture={voice.onFocusCapture} className="relative m-16 w-80">
      <VoiceOverlays voice={voice} />
      <output ref={textRef} tabIndex={-1}>
        {text}
      </output>
      <i>{sent}</i>
      {voice.showStrip ? <VoiceStrip voice={voice} /> : <VoiceMicButton voice={voice} />}
    </section>
  )
}

/**
 * Mounts two composers, so that tests can check that a session belongs to one of them. The
 * returned locators search again at each use and so still work after the strip has replaced the
 * button and gone again.
 */
async function open() {
  await render(
    <WindowProviders client={testCache()} navigation={stillNavigation()} slug="home">
      <Composer name="First" />
      <Composer name="Second" />
    </WindowProviders>,
  )
  const [first, second] = ['First', 'Second'].map((name) => page.getByRole('region', { name }))
  const mic = first!.getByRole('button', { name: /^Dictate/ })
  await expect.element(mic).toBeVisible()
  return { first: first!, second: second!, mic }
}

it('inserts what a tap has recorded, in the words of the person, and sends it by Enter', async () => {
  const { first, second, mic } = await open()
  await mic.click()
  await expect.element(first.getByRole('button', { name: 'Insert text', exact: true })).toBeVisible()
  // One session exists for all composers, so the second can't start while the first records.
  await expect.element(second.getByRole('button', { name: /^Dictate/ })).toBeDisabled()
  await userEvent.keyboard('{Enter}')
  await expect.element(first.getByText('hello DevOps')).toBeVisible()
  await expect.element(first.getByText('sent')).toBeVisible()
  // The history is updated once the promise of the saved entry resolves, which can be after the
  // text appears.
  await vi.waitFor(() => expect(update).toHaveBeenCalledWith('entry', 'done', 'hello DevOps'))
})

it('leaves Enter and Escape to the page, other texts and dialogs while it records', async () => {
  const { first, mic } = await open()
  await render(
    <>
      <p>Part of the page</p>
      <input aria-label="Other text" />
      <div role="dialog">
        <button type="button">In a dialog</button>
      </div>
    </>,
  )
  // Returns the key so that the mock's results list what arrived. Dictation handles keys on
  // `window` in the capture phase and stops those it uses, so a key that it took would never reach
  // this listener on `document`.
  const pressed = vi.fn((event: KeyboardEvent) => event.key)
  const keys = ['Enter', 'Escape']
  document.addEventListener('keydown', pressed)
  await mic.click()
  const insert = first.getByRole('button', { name: 'Insert text', exact: true })
  await expect.element(insert).toBeVisible()
  for (const other of ['Part of the page', 'In a dialog'].map((text) => page.getByText(text))) {
    await other.click()
    await userEvent.keyboard('{Enter}{Escape}')
  }
  await page.getByLabelText('Other text').click()
  await userEvent.keyboard('{Enter}{Escape}')
  document.removeEventListener('keydown', pressed)
  // Two keys in each of three places: plain text, a dialog and another input.
  expect(pressed.mock.results.map(({ value }) => value)).toEqual([...keys, ...keys, ...keys])
  // The strip is still there, so none of the keys has sent or cancelled the recording.
  await expect.element(insert).toBeVisible()
})

it('sends a dictated chat message by Enter, also after somebody has written elsewhere', async () => {
  const { wrapper } = await openChats()
  const onSend = vi.fn<SendChat>(async () => true)
  const screen = await render(
    <>
      <textarea aria-label="Other text" />
      <ChatInput agentName="Fern" onSend={onSend} />
    </>,
    { wrapper },
  )
  // Puts the focus outside the chat first. Starting the recording must bring it back into the
  // composer, or Enter would not send.
  await screen.getByLabelText('Other text').click()
  await screen.getByRole('button', { name: /^Dictate/ }).click()
  await expect.element(screen.getByRole('button', { name: 'Insert text', exact: true })).toBeVisible()
  await userEvent.keyboard('{Enter}')
  await vi.waitFor(() => expect(onSend.mock.lastCall?.[0]).toBe('hello DevOps'))
})

it('leaves the focus in the text that somebody has gone on to before the dictated words arrive', async () => {
  const { wrapper } = await openChats()
  let answer = (_result: VoiceTranscribeResult) => {}
  // The transcription stays pending until the test calls `answer`, which leaves time to act in
  // between.
  transcribe.mockReturnValue(new Promise((resolve) => (answer = resolve)))
  const screen = await render(
    <>
      <textarea aria-label="Other text" />
      <ChatInput agentName="Fern" onSend={async () => true} />
    </>,
    { wrapper },
  )
  await screen.getByRole('button', { name: /^Dictate/ }).click()
  await screen.getByRole('button', { name: 'Insert text', exact: true }).click()
  // Waits for this phase because entering it focuses the editor. A click before that would lose
  // the focus again, whatever happens later.
  await expect.element(screen.getByText('Writing it down…').first()).toBeVisible()
  const other = screen.getByLabelText('Other text')
  await other.click()
  answer({ ok: true, text: 'hello' })
  await expect.element(screen.getByText('hello')).toBeVisible()
  // Typed without a new click, so the words land wherever the focus is after the insertion.
  await userEvent.keyboard('more')
  await expect.element(other).toHaveValue('more')
})

it('takes the shortcut for the next press after a tap that replaced the microphone', async () => {
  const { first, mic } = await open()
  // Comes after `open`, and replaces the "auto" that `beforeEach` has set.
  useVoiceSettingsStore.getState().update({ activation: 'toggle' })
  useShortcutStore.getState().setShortcut('voiceInput', createShortcutChord('E', { primary: true }))
  await mic.click()
  await expect.element(first.getByRole('button', { name: 'Insert text', exact: true })).toBeVisible()
  // While a recording runs, the shortcut belongs to the composer that records, so this press ends
  // the recording instead of starting another.
  await userEvent.keyboard('{Control>}e{/Control}')
  await expect.element(first.getByText('hello DevOps')).toBeVisible()
})

it('inserts at the end of a long press, and nothing after Escape', async () => {
  const { first, mic } = await open()
  const button = mic.element()
  // Dispatched by hand to hold the press for as long as the test needs. The events bubble because
  // React listens at its root.
  const press = (type: string) => button.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerId: 1 }))
  // The browser throws when asked to capture a pointer id that isn't active, as is the case for a
  // made-up event.
  vi.spyOn(button, 'setPointerCapture').mockImplementation(() => {})
  press('pointerdown')
  // Waiting for the pill makes sure that the press has passed the limit for a hold. An earlier
  // release would count as a tap.
  await expect.element(first.getByText('Release to insert')).toBeVisible()
  press('pointerup')
  await expect.element(first.getByText('hello DevOps')).toBeVisible()

  let answer = (_result: VoiceTranscribeResult) => {}
  transcribe.mockReturnValue(new Promise((resolve) => (answer = resolve)))
  await mic.click()
  await first.getByRole('button', { name: 'Insert text', exact: true }).click()
  await expect.element(first.getByText('Writing it down…').first()).toBeVisible()
  // Cancelling clears the current take. When the answer arrives, `transcribe` finds that its take
  // is no longer the current one and drops the text.
  await userEvent.keyboard('{Escape}')
  answer({ ok: true, text: 'too late' })
  await expect.element(mic).toBeVisible()
  await expect.element(first.getByText('too late')).not.toBeInTheDocument()
})

it('keeps the text in the history when its editor never came', async () => {
  const { first, mic } = await open()
  // Each insertion is now refused. Dictation tries again every 100 ms, 20 times, so it keeps
  // waiting for about two seconds.
  editor.isReady = false
  await mic.click()
  await first.getByRole('button', { name: 'Insert text', exact: true }).click()
  // The entry becomes "done" before the first attempt to insert, so the history has the text
  // whether or not an editor appears.
  await vi.waitFor(() => expect(update).toHaveBeenCalledWith('entry', 'done', 'hello DevOps'))
  await userEvent.keyboard('{Escape}')
  await expect.element(mic).toBeVisible()
  // Cancelling marks an entry as failed only while it is being transcribed. A second call would
  // have overwritten the finished one.
  expect(update).toHaveBeenCalledTimes(1)
})

it('transcribes a recording after its composer has left the page, and says where the text is', async () => {
  const client = testCache()
  const pageWith = (content: ReactNode) => (
    <WindowProviders client={client} navigation={stillNavigation()} slug="home">
      {content}
      <Toaster />
    </WindowProviders>
  )
  const screen = await render(pageWith(<Composer name="First" />))
  await screen.getByRole('button', { name: /^Dictate/ }).click()
  await expect.element(screen.getByRole('button', { name: 'Insert text', exact: true })).toBeVisible()
  // The new key unmounts the first composer, whose cleanup stops the recording but lets it be
  // transcribed. The toaster stays mounted and can show the result.
  await screen.rerender(pageWith(<Composer key="other" name="Second" />))
  await expect.element(screen.getByText('Recording kept in the settings')).toBeVisible()
  expect(update).toHaveBeenCalledWith('entry', 'done', 'hello DevOps')
  // The session has ended, so it no longer blocks the other composer.
  await expect.element(screen.getByRole('button', { name: /^Dictate/ })).toBeEnabled()
})

it('keeps the recording when it could not be written down, and says why a microphone is silent', async () => {
  const { first, mic } = await open()
  // Applies to one call only. The retry transcribes the same clip again and gets the default
  // answer.
  transcribe.mockResolvedValueOnce({ ok: false, reason: 'failed' })
  await mic.click()
  await first.getByRole('button', { name: 'Insert text', exact: true }).click()
  await expect.element(first.getByRole('alert')).toHaveTextContent(/It is kept/)
  await first.getByRole('button', { name: 'Try again' }).click()
  await expect.element(first.getByText('hello DevOps')).toBeVisible()
  expect(saved).toHaveBeenCalled()

  // Fails before anything is recorded, so trying again has to open the microphone anew.
  audio.fails = 'permission-denied'
  await mic.click()
  await expect.element(first.getByRole('alert')).toHaveTextContent(/may not use the microphone/)
  audio.fails = null
  // The recorder works again but hears nothing, which must give a different message from a blocked
  // microphone.
  audio.isHeard = false
  await first.getByRole('button', { name: 'Try again' }).click()
  await first.getByRole('button', { name: 'Insert text', exact: true }).click()
  await expect.element(first.getByRole('alert')).toHaveTextContent(/Nothing was heard/)
  expect(audio.isOpen).toBe(false)
})

it('offers models to whoever has none, and starts with the one that has arrived', async () => {
  const { first, mic } = await open()
  // Replaces the ready model from `listModels`, so the click opens the set-up dialog instead of
  // recording.
  have('absent')
  await mic.click()
  const dialog = page.getByRole('dialog', { name: 'Speak instead of typing' })
  const start = dialog.getByRole('button', { name: 'Start dictating' })
  await expect.element(start).toBeDisabled()
  // After the first click, the button that cancels the download is under the pointer.
  await dialog.getByRole('button', { name: 'Download' }).dblClick()
  expect(downloadModel).toHaveBeenCalledWith('small')
  // The second click of the double click must not undo the download that the first one started.
  expect(cancelDownload).not.toHaveBeenCalled()
  // Reports the model as installed without a real download, which is what enables the start
  // button.
  have('ready')
  await start.click()
  await expect.element(first.getByRole('button', { name: 'Insert text', exact: true })).toBeVisible()
})
