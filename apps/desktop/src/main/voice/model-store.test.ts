import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it, onTestFinished, vi } from 'vitest'
import type { VoiceModel } from './catalog.ts'
import { ModelStore } from './model-store.ts'

const contents: Record<string, string> = { 'a.onnx': 'the first file', 'sub/b.txt': 'the second one' }
const model: VoiceModel = {
  id: 'small',
  name: 'Small',
  author: 'Somebody',
  licenseUrl: 'https://model.example',
  repo: 'somebody/small',
  revision: 'r1',
  languages: ['en'],
  languageHint: false,
  hotwords: false,
  recognizer: 'sense-voice',
  files: Object.entries(contents).map(([name, text]) => ({
    name,
    size: text.length,
    sha256: createHash('sha256').update(text).digest('hex'),
  })),
}

type Answer = (text: string, from: number, signal: AbortSignal) => Response
const whole: Answer = (text, from) => new Response(text.slice(from), { status: from > 0 ? 206 : 200 })
const missing: Answer = () => new Response('', { status: 404 })

/** A store with two mirrors, each answering in its own way. */
async function open({ first = whole, second = whole, root = mkdtempSync(join(tmpdir(), 'voice-models-')) } = {}) {
  onTestFinished(() => rmSync(root, { recursive: true, force: true }))
  const asked: string[] = []
  const fetch = vi.fn(
    async (address: string, { headers, signal }: { headers: Record<string, string>; signal: AbortSignal }) => {
      const { host, pathname } = new URL(address)
      const name = pathname.split('/resolve/r1/')[1]!
      const from = Number(/\d+/.exec(headers['Range'] ?? '')?.[0] ?? 0)
      asked.push(`${host} ${name} ${from}`)
      return (host === 'first.example' ? first : second)(contents[name]!, from, signal)
    },
  )
  const mirrors = ['https://first.example', 'https://second.example']
  const store = new ModelStore({ root, fetch, onChange: () => {}, catalog: [model], mirrors })
  await store.init()
  return { store, asked, root, state: () => store.list()[0]! }
}

it('installs a model that it has checked, and knows it after a restart', async () => {
  const { store, root, state } = await open()
  const download = store.download('small')
  expect(state()).toMatchObject({ status: 'downloading', sizeBytes: 28 })
  await download
  expect(state()).toMatchObject({ status: 'ready', receivedBytes: 0 })
  expect(readFileSync(join(store.modelDir('small'), 'sub/b.txt'), 'utf8')).toBe(contents['sub/b.txt'])
  const again = await open({ root })
  expect(again.state().status).toBe('ready')
  await again.store.remove('small')
  expect(existsSync(again.store.modelDir('small'))).toBe(false)
})

it('goes on at the next mirror, and after a restart, from the byte where it stopped', async () => {
  const cut: Answer = (text, from) => new Response(text.slice(from, from + 4), { status: from > 0 ? 206 : 200 })
  const { store, asked, root, state } = await open({ first: cut, second: cut })
  await store.download('small')
  expect(state()).toMatchObject({ status: 'absent', error: 'a.onnx ended early' })
  expect(asked).toEqual(['first.example a.onnx 0', 'second.example a.onnx 4'])
  const again = await open({ root, first: missing })
  await again.store.download('small')
  expect(again.asked.slice(0, 2)).toEqual(['first.example a.onnx 8', 'second.example a.onnx 8'])
  expect(again.state().status).toBe('ready')
})

it('begins a file anew when the server ignores the range, or when too much is there', async () => {
  const { store, root, state } = await open({ first: (text) => new Response(text) })
  mkdirSync(join(root, '.partial/small/sub'), { recursive: true })
  writeFileSync(join(root, '.partial/small/a.onnx'), 'the')
  writeFileSync(join(root, '.partial/small/sub/b.txt'), 'x'.repeat(99))
  await store.download('small')
  expect(state().status).toBe('ready')
})

it('takes no file that differs, and fetches only that one again', async () => {
  let isDamaged = true
  const first: Answer = (text, from, signal) =>
    isDamaged && text === contents['sub/b.txt'] ? new Response(text.toUpperCase()) : whole(text, from, signal)
  const { store, asked, state } = await open({ first })
  await store.download('small')
  expect(state().error).toBe('sub/b.txt failed its checksum')
  isDamaged = false
  await store.download('small')
  expect(state()).not.toHaveProperty('error')
  expect(asked.filter((line) => line.includes('a.onnx'))).toHaveLength(1)
})

it('leaves nothing of a cancelled download', async () => {
  const endless: Answer = (_text, _from, signal) =>
    new Response(
      new ReadableStream({
        start: (body) => {
          body.enqueue(new Uint8Array([1]))
          signal.addEventListener('abort', () => body.error(signal.reason))
        },
      }),
    )
  const { store, root, state } = await open({ first: endless })
  const download = store.download('small')
  await expect.poll(() => state().receivedBytes).toBe(1)
  store.cancel('small')
  await download
  expect(state()).toMatchObject({ status: 'absent', receivedBytes: 0 })
  expect(state()).not.toHaveProperty('error')
  expect(existsSync(join(root, '.partial/small'))).toBe(false)
})

it('names the server that failed last', async () => {
  const { store, state } = await open({ first: missing, second: missing })
  await store.download('small')
  expect(state().error).toBe('HTTP 404 from second.example')
})
