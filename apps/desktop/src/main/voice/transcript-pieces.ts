const MAX_SEGMENT_SECONDS = 20
const MIN_SEGMENT_SECONDS = 10
const PAUSE_WINDOW_SECONDS = 0.3

const energyOf = (samples: Float32Array) => samples.reduce((sum, sample) => sum + sample * sample, 0)

/**
 * Splits a long clip at pauses, because models handle only about twenty seconds at a time. The pieces share the clip's
 * memory.
 */
export function splitAtPauses(samples: Float32Array, rate: number): Float32Array[] {
  const longest = MAX_SEGMENT_SECONDS * rate
  const window = Math.round(PAUSE_WINDOW_SECONDS * rate)
  const step = Math.round(window / 3)
  const pieces: Float32Array[] = []
  let start = 0
  while (samples.length - start > longest) {
    let [quietest, energy] = [0, Infinity]
    for (let at = start + longest - window; at >= start + MIN_SEGMENT_SECONDS * rate; at -= step) {
      const own = energyOf(samples.subarray(at, at + window))
      // Later cuts give fewer pieces, so an earlier pause must be clearly quieter.
      if (energy === Infinity || own < energy / 2) [quietest, energy] = [at, own]
    }
    const cut = quietest + Math.round(window / 2)
    pieces.push(samples.subarray(start, cut))
    start = cut
  }
  return [...pieces, samples.subarray(start)]
}

/** Next to these characters, the texts of two pieces are joined without a space. */
const CJK_EDGE = /[\u3000-\u30FF\u3400-\u4DBF\u4E00-\u9FFF\uAC00-\uD7AF\uFF00-\uFFEF]/

export function joinTranscripts(texts: readonly string[]): string {
  let joined = ''
  for (const text of texts.map((piece) => piece.trim())) {
    if (text === '') continue
    const isTight = joined === '' || CJK_EDGE.test(joined.at(-1)!) || CJK_EDGE.test(text[0]!)
    joined += isTight ? text : ` ${text}`
  }
  return joined
}
