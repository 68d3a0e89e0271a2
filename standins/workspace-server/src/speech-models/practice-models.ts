import { network, node, tensor, value } from './onnx.ts'

/** No trained model can be had here. These hear tones: one for each word. */
export const TONES = { hello: 500, um: 1000, dev: 2000, ops: 3000 }

const WORDS = Object.keys(TONES).map((word) => `▁${word}`)
const tokenLines = (tokens: readonly string[]) => Buffer.from(tokens.map((token, id) => `${token} ${id}\n`).join(''))

const MEL_BINS = 80
const STACKED_FRAMES = 7

/** Loudness in the band of a tone is the score of its word; silence stays below that of the blank. */
function senseVoice() {
  const tokens = ['<blank>', '<|en|>', '<|neutral|>', '<|speech|>', '<|woitn|>', ...WORDS]
  const size = tokens.length
  const width = MEL_BINS * STACKED_FRAMES
  const weights = new Float32Array(width * size)
  for (const [index, bin] of [16, 27, 42, 52].entries())
    for (let frame = 0; frame < STACKED_FRAMES; frame += 1)
      weights[(frame * MEL_BINS + bin) * size + 5 + index] = 1 / STACKED_FRAMES
  // The engine takes the first four answers for the language, the mood and the like.
  const head = Float32Array.from({ length: 4 * size }, (_, at) => (at % size === Math.floor(at / size) + 1 ? 1 : 0))
  const model = network({
    nodes: [
      node('MatMul', ['x', 'weights'], 'scores'),
      node('Add', ['scores', 'bias'], 'rest'),
      node('Concat', ['head', 'rest'], 'logits', { axis: 1 }),
    ],
    constants: [
      tensor('weights', [width, size], weights),
      tensor('bias', [size], [20, ...Array.from({ length: size - 1 }, () => 0)]),
      tensor('head', [1, 4, size], head),
    ],
    inputs: [
      value('x', 'float', [1, 'T', width]),
      value('x_length', 'int32', [1]),
      value('language', 'int32', [1]),
      value('text_norm', 'int32', [1]),
    ],
    outputs: [value('logits', 'float', [1, 'L', size])],
    metadata: {
      vocab_size: size,
      lfr_window_size: STACKED_FRAMES,
      lfr_window_shift: 6,
      normalize_samples: 0,
      with_itn: 14,
      without_itn: 15,
      lang_auto: 0,
      lang_zh: 3,
      lang_en: 4,
      lang_ja: 11,
      lang_ko: 12,
      lang_yue: 7,
      neg_mean: Array.from({ length: width }, () => 0).join(),
      inv_stddev: Array.from({ length: width }, () => 1).join(),
    },
  })
  return { 'model.int8.onnx': model, 'tokens.txt': tokenLines(tokens) }
}

export const practiceModelFiles = { 'sense-voice': senseVoice }
