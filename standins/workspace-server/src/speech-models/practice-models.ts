import { network, node, tensor, value } from './onnx.ts'

/**
 * The frequency, in Hz, of the tone that stands for each word. The models in this file run in the real speech engine,
 * but recognise these tones instead of speech. Trained models are too large for tests and demonstrations.
 */
export const TONES = { hello: 500, um: 1000, dev: 2000, ops: 3000 }

const WORDS = Object.keys(TONES).map((word) => `▁${word}`)
const tokenLines = (tokens: readonly string[]) => Buffer.from(tokens.map((token, id) => `${token} ${id}\n`).join(''))

const MEL_BINS = 80
const STACKED_FRAMES = 7

/**
 * Builds a model with a single network. The score of a word is the loudness of its tone's frequency band. In silence
 * the blank token has the highest score. Extra words are never recognised and only enlarge the model, by about 2 KB each.
 */
function senseVoice(extraWords = 0) {
  const padding = Array.from({ length: extraWords }, (_, index) => `▁extra${index}`)
  const tokens = ['<blank>', '<|en|>', '<|neutral|>', '<|speech|>', '<|woitn|>', ...WORDS, ...padding]
  const size = tokens.length
  const width = MEL_BINS * STACKED_FRAMES
  const weights = new Float32Array(width * size)
  for (const [index, bin] of [16, 27, 42, 52].entries())
    for (let frame = 0; frame < STACKED_FRAMES; frame += 1)
      weights[(frame * MEL_BINS + bin) * size + 5 + index] = 1 / STACKED_FRAMES
  // The engine reads the first four outputs as language, emotion, event and text style, and drops them.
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

/**
 * Builds a model with three networks. The encoder scores each word by the loudness of its tone's frequency band. The
 * decoder rules out the previous word, so that a long tone is recognised only once. The joiner adds both scores.
 */
function transducer() {
  const tokens = [...WORDS, '<blk>']
  const size = tokens.length
  const weights = new Float32Array(size * MEL_BINS)
  for (const [index, bin] of [12, 26, 44, 54].entries()) weights[index * MEL_BINS + bin] = 1
  const ruledOut = Float32Array.from({ length: size * size }, (_, at) =>
    at % size === Math.floor(at / size) && at % size < WORDS.length ? -99 : 0,
  )
  const states = ['h', 'c']
  const encoder = network({
    nodes: [
      node('MatMul', ['weights', 'x'], 'scores'),
      node('Add', ['scores', 'bias'], 'encoded'),
      node('Identity', ['x_length'], 'encoded_length'),
    ],
    constants: [tensor('weights', [size, MEL_BINS], weights), tensor('bias', [size, 1], [...WORDS.map(() => 0), -6])],
    inputs: [value('x', 'float', [1, MEL_BINS, 'T']), value('x_length', 'int64', [1])],
    outputs: [value('encoded', 'float', [1, size, 'T']), value('encoded_length', 'int64', [1])],
    metadata: {
      vocab_size: size - 1,
      subsampling_factor: 1,
      pred_rnn_layers: 1,
      pred_hidden: 1,
      feat_dim: MEL_BINS,
      normalize_type: 'NA',
    },
  })
  const decoder = network({
    nodes: [
      node('Gather', ['ruled_out', 'token'], 'row', { axis: 0 }),
      node('Transpose', ['row'], 'decoded', { perm: [0, 2, 1] }),
      ...['length', ...states].map((name) => node('Identity', [name], `next_${name}`)),
    ],
    constants: [tensor('ruled_out', [size, size], ruledOut)],
    inputs: [
      value('token', 'int32', [1, 1]),
      value('length', 'int32', [1]),
      ...states.map((name) => value(name, 'float', [1, 1, 1])),
    ],
    outputs: [
      value('decoded', 'float', [1, size, 1]),
      value('next_length', 'int32', [1]),
      ...states.map((name) => value(`next_${name}`, 'float', [1, 1, 1])),
    ],
  })
  const joiner = network({
    nodes: [node('Add', ['encoded', 'decoded'], 'sum'), node('Transpose', ['sum'], 'logits', { perm: [0, 2, 1] })],
    constants: [],
    inputs: [value('encoded', 'float', [1, size, 1]), value('decoded', 'float', [1, size, 1])],
    outputs: [value('logits', 'float', [1, 1, size])],
  })
  return {
    'encoder.int8.onnx': encoder,
    'decoder.int8.onnx': decoder,
    'joiner.int8.onnx': joiner,
    'tokens.txt': tokenLines(tokens),
  }
}

export const practiceModelFiles = { 'sense-voice': senseVoice, 'nemo-transducer': transducer }
