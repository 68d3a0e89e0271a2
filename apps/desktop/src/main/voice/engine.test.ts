import { expect, it, vi } from 'vitest'
import { type SpeechProcess, VoiceEngine, type VoiceWorkerRequest, type VoiceWorkerResponse } from './engine.ts'
import { hotwordList, loadSpec } from './recognizer-spec.ts'
import { joinTranscripts, splitAtPauses } from './transcript-pieces.ts'
import { VOICE_MODELS } from './catalog.ts'

const models = {
  findVoiceModel: (id: unknown) => VOICE_MODELS.find((model) => model.id === id),
  modelDir: (id: string) => `/models/${id}`,
}
const spec = loadSpec({ modelId: 'sensevoice-small', language: 'ko', hotwords: ['Larkfield'] }, models)!

function startEngine(limits: { idleMs?: number; requestMs?: number } = {}) {
  const processes: {
    sent: VoiceWorkerRequest[]
    tell: (response: VoiceWorkerResponse) => void
    exit: () => void
    kill: () => void
  }[] = []
  const start = (): SpeechProcess => {
    const made = {
      sent: [] as VoiceWorkerRequest[],
      tell: (_response: VoiceWorkerResponse) => {},
      exit: () => {},
      kill: vi.fn(),
    }
    processes.push(made)
    return {
      post: (request) => void made.sent.push(request),
      onMessage: (hear) => (made.tell = hear),
      onExit: (hear) => (made.exit = hear),
      kill: made.kill,
    }
  }
  const engine = new VoiceEngine({ engineDir: '/engine', start, ...limits })
  const ask = () => engine.transcribe(spec, new Float32Array(1), 16_000)
  return { engine, processes, ask }
}

it('answers requests by their number, and starts a new process after the last one died', async () => {
  const { processes, ask } = startEngine()
  const [one, two] = [ask(), ask()]
  processes[0]!.tell({ id: 2, ok: true, text: 'two' })
  processes[0]!.tell({ id: 1, ok: false, error: 'no such file' })
  await expect(two).resolves.toBe('two')
  await expect(one).rejects.toThrow('no such file')
  const lost = ask()
  processes[0]!.exit()
  await expect(lost).rejects.toThrow('voice engine exited')
  const next = ask()
  processes[1]!.tell({ id: 4, ok: true })
  await expect(next).resolves.toBe('')
})

it('gives up on a request that takes too long, and ends a process that has nothing to do', async () => {
  vi.useFakeTimers()
  const { processes, ask } = startEngine({ idleMs: 50, requestMs: 100 })
  const [late, waiting] = [ask(), ask()].map((request) => request.catch((error: Error) => error.message))
  await vi.advanceTimersByTimeAsync(100)
  expect([await late, await waiting]).toEqual(['voice engine timed out', 'voice engine stopped'])
  expect(processes[0]!.kill).toHaveBeenCalledOnce()
  const next = ask()
  processes[1]!.tell({ id: 3, ok: true, text: 'there' })
  expect(await next).toBe('there')
  await vi.advanceTimersByTimeAsync(50)
  expect(processes[1]!.kill).toHaveBeenCalledOnce()
  vi.useRealTimers()
})

it('tells a model only what it understands', () => {
  expect(spec).toMatchObject({ language: 'ko', hotwords: '', dir: '/models/sensevoice-small' })
  const other = loadSpec({ modelId: 'qwen3-asr-0.6b', language: 'ko', hotwords: ['a,b', ' c ', 5] }, models)
  expect(other).toMatchObject({ language: 'auto', hotwords: 'a b,c' })
  expect(loadSpec({ modelId: 'unknown' }, models)).toBeUndefined()
  const many = hotwordList([...Array.from({ length: 14 }, () => 'x'.repeat(50)), 'y'.repeat(30), 'short']).split(',')
  expect([many.length, many[0]?.length, many.at(-1)]).toEqual([15, 40, 'short'])
})

it('cuts a long clip at a clear pause, else as late as it can', () => {
  const clip = (seconds: number) => new Float32Array(seconds * 16_000).fill(0.5)
  const lengths = (samples: Float32Array) => splitAtPauses(samples, 16_000).map(({ length }) => length)
  expect(lengths(clip(20))).toEqual([320_000])
  expect(lengths(clip(25))).toEqual([317_600, 82_400])
  const paused = clip(25)
  paused.fill(0, 12 * 16_000, 13 * 16_000)
  expect(lengths(paused)[0]).toBeGreaterThan(12 * 16_000)
  expect(lengths(paused)[0]).toBeLessThan(13 * 16_000)
})

it.each([
  [['你好', '世界'], '你好世界'],
  [['hello ', '  ', ' world'], 'hello world'],
  [['hello', '世界'], 'hello世界'],
])('joins %j to "%s"', (pieces, whole) => expect(joinTranscripts(pieces)).toBe(whole))
