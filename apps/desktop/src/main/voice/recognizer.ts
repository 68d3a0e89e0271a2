/*
 * Turns recorded samples into text with a native speech engine, keeping the built recognizer for
 * later requests with the same key. A transcription first gets its recognizer, then cuts the clip
 * at pauses, decodes the pieces in order and joins their texts. The engine module and the loaded
 * recognizer are state shared by the calls on one transcriber.
 */
import { createRequire } from 'node:module'
import { availableParallelism } from 'node:os'
import { join } from 'node:path'
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { VOICE_SAMPLE_RATE } from '@quorvel/core/voice/dictation-languages.ts'
import type { RecognizerSpec } from './recognizer-spec.ts'
import { joinTranscripts, splitAtPauses } from './transcript-pieces.ts'

/** The functions of the engine's native module that are used here. */
interface SpeechEngine {
  createOfflineRecognizer(configuration: object): object
  createOfflineStream(recognizer: object): object
  acceptWaveformOffline(stream: object, wave: { samples: Float32Array; sampleRate: number }): void
  decodeOfflineStream(recognizer: object, stream: object): void
  getOfflineStreamResultAsJson(stream: object): string
}

/**
 * Half the processors, kept between 1 and 4: one processor gives 0, raised to 1; six give 3;
 * sixteen give 8, lowered to 4.
 */
const THREADS = Math.min(4, Math.max(1, Math.floor(availableParallelism() / 2)))

/**
 * Only the model part depends on the kind. The expected words reach the engine for qwen3-asr
 * alone, and the language for sense-voice alone.
 */
export function recognizerConfig({ recognizer, dir, language, hotwords }: RecognizerSpec): object {
  const file = (name: string) => join(dir, name)
  const kind = () => {
    if (recognizer === 'qwen3-asr')
      return {
        qwen3Asr: {
          convFrontend: file('conv_frontend.onnx'),
          encoder: file('encoder.int8.onnx'),
          decoder: file('decoder.int8.onnx'),
          tokenizer: file('tokenizer'),
          hotwords,
          maxTotalLen: 1024,
          maxNewTokens: 256,
        },
        tokens: '',
      }
    if (recognizer === 'sense-voice')
      return {
        senseVoice: {
          model: file('model.int8.onnx'),
          // With an empty language, the engine detects the language itself.
          language: language === 'auto' ? '' : language,
          useInverseTextNormalization: 1,
        },
        tokens: file('tokens.txt'),
      }
    // Every kind not matched above ends up here, so a new kind with other files needs its own
    // branch first.
    return {
      transducer: {
        encoder: file('encoder.int8.onnx'),
        decoder: file('decoder.int8.onnx'),
        joiner: file('joiner.int8.onnx'),
      },
      modelType: 'nemo_transducer',
      tokens: file('tokens.txt'),
    }
  }
  return {
    featConfig: { sampleRate: VOICE_SAMPLE_RATE, featureDim: 80 },
    modelConfig: { ...kind(), numThreads: THREADS, provider: 'cpu', debug: 0 },
    decodingMethod: 'greedy_search',
  }
}

/**
 * The engine frees a model only when its JavaScript object is collected. That object looks small to the garbage
 * collector, so without a forced collection each change of language or expected words would keep another model in
 * memory.
 */
async function collectGarbage(): Promise<void> {
  // V8 hides its gc function by default. The flag takes effect for contexts created after it is
  // set, which is why gc is taken from a new one.
  setFlagsFromString('--expose-gc')
  const collect = runInNewContext('gc') as () => void
  collect()
  // Finalizers of native objects can run after the collection itself, so this gives the event loop
  // a turn before the next model is built.
  await nextTurn()
}

/** Holds one recognizer at a time: that of the last request. */
export function createTranscriber(engineDir: string) {
  let engine: SpeechEngine | undefined
  let loaded: { key: string; recognizer: object } | undefined

  async function load(spec: RecognizerSpec): Promise<object> {
    if (loaded?.key === spec.key) return loaded.recognizer
    // The module is loaded on first use. If that throws, the variable stays unset and the next
    // request tries again.
    engine ??= createRequire(import.meta.url)(join(engineDir, 'sherpa-onnx.node')) as SpeechEngine
    if (loaded) {
      // The reference must go before the collection, or the old recognizer would still be
      // reachable and stay in memory beside the new one. If building the new one then fails,
      // nothing counts as loaded.
      loaded = undefined
      await collectGarbage()
    }
    const recognizer = engine.createOfflineRecognizer(recognizerConfig(spec))
    loaded = { key: spec.key, recognizer }
    return recognizer
  }

  async function transcribe(spec: RecognizerSpec, samples: Float32Array, sampleRate: number): Promise<string> {
    const recognizer = await load(spec)
    // The loop has no await, so it occupies the thread until the last piece is decoded. The engine
    // is set by now, because load has returned.
    const texts = splitAtPauses(samples, sampleRate).map((piece) => {
      const stream = engine!.createOfflineStream(recognizer)
      engine!.acceptWaveformOffline(stream, { samples: piece, sampleRate })
      engine!.decodeOfflineStream(recognizer, stream)
      const { text } = JSON.parse(engine!.getOfflineStreamResultAsJson(stream)) as { text?: unknown }
      return typeof text === 'string' ? text : ''
    })
    return joinTranscripts(texts)
  }
  return { load, transcribe }
}
