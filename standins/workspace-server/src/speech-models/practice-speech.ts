/*
 * Builds speech as plain sine tones and packs samples into a mono 16-bit WAV file. The samples
 * from say stay within ±0.3, and wavOf scales samples to integers. Both use PRACTICE_RATE, so the
 * header matches the sound.
 */
import { TONES } from './practice-models.ts'

export const PRACTICE_RATE = 16_000

/** Speech for the practice models: a tone for each word, with pauses between them. */
export function say(...words: (keyof typeof TONES)[]): Float32Array {
  const [tone, pause] = [0.4 * PRACTICE_RATE, 0.25 * PRACTICE_RATE]
  // A pause comes before each tone and one more after the last, so two words take 2 × 10,400 +
  // 4,000 = 24,800 samples.
  const samples = new Float32Array(words.length * (tone + pause) + pause)
  for (const [index, word] of words.entries())
    for (let at = 0; at < tone; at += 1) {
      // Ramps of 400 samples avoid clicks at both ends of a tone.
      const fade = Math.min(1, at / 400, (tone - at) / 400)
      const turn = (2 * Math.PI * TONES[word] * at) / PRACTICE_RATE
      samples[pause + index * (tone + pause) + at] = 0.3 * fade * Math.sin(turn)
    }
  return samples
}

/** A WAV file, which Chromium's simulated microphone can play. */
export function wavOf(samples: Float32Array): Buffer {
  // Int16Array wraps instead of clipping, so samples must stay within ±1.
  const sound = Buffer.from(Int16Array.from(samples, (sample) => sample * 32_767).buffer)
  const head = Buffer.alloc(44)
  head.write('RIFF')
  head.writeUInt32LE(36 + sound.length, 4)
  head.write('WAVEfmt ', 8)
  head.writeUInt32LE(16, 16)
  head.writeUInt16LE(1, 20)
  head.writeUInt16LE(1, 22)
  head.writeUInt32LE(PRACTICE_RATE, 24)
  head.writeUInt32LE(PRACTICE_RATE * 2, 28)
  head.writeUInt16LE(2, 32)
  head.writeUInt16LE(16, 34)
  head.write('data', 36)
  head.writeUInt32LE(sound.length, 40)
  return Buffer.concat([head, sound])
}
