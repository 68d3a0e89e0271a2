import { createHash } from 'node:crypto'
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { parseArgs } from 'node:util'

/**
 * Stores the current revision of each speech model and the digests of its files, so that the application can verify what
 * it downloads. Needs a connection to the model hub. A repository is used only if every file has the expected size.
 *
 *     npm run pin-speech-models
 *     npm run pin-speech-models -- --repo sensevoice-small=owner/name
 */

const pinFile = join(import.meta.dirname, '../src/main/voice/speech-model-pins.json')
const owners = ['csukuangfj', 'csukuangfj2']
/** @type {Record<string, string>} */
const names = {
  'qwen3-asr-0.6b': 'sherpa-onnx-qwen3-asr-0.6B-int8-2026-03-25',
  'sensevoice-small': 'sherpa-onnx-sense-voice-zh-en-ja-ko-yue-2024-07-17',
  'parakeet-tdt-0.6b-v3': 'sherpa-onnx-nemo-parakeet-tdt-0.6b-v3-int8',
}

/** @param {string} address */
async function ask(address) {
  const response = await fetch(address)
  if (!response.ok) throw new Error(`${address} answers ${response.status}`)
  return response
}

/**
 * Returns the newest revision of a model's repository and the digests of its files. Throws if a file doesn't have the
 * expected size.
 * @param {string} hub @param {string} repo @param {{ name: string, size: number }[]} files
 */
export async function pinFrom(hub, repo, files) {
  const { sha: revision } = await (await ask(`${hub}/api/models/${repo}`)).json()
  /** @type {{ path: string, size: number, lfs?: { oid: string } }[]} */
  const listed = await (await ask(`${hub}/api/models/${repo}/tree/${revision}?recursive=true`)).json()
  /** @type {Record<string, string>} */
  const digests = {}
  for (const { name, size } of files) {
    const found = listed.find(({ path }) => path === name)
    if (found?.size !== size) throw new Error(`${repo}: ${name} has ${found?.size ?? 'no'} bytes instead of ${size}`)
    // The hub lists digests only for large files, so smaller ones are downloaded and hashed here.
    digests[name] =
      found.lfs?.oid ??
      createHash('sha256')
        .update(Buffer.from(await (await ask(`${hub}/${repo}/resolve/${revision}/${name}`)).arrayBuffer()))
        .digest('hex')
  }
  return { repo, revision, files: digests }
}

if (process.argv[1] === import.meta.filename) {
  const { values } = parseArgs({
    options: { hub: { type: 'string', default: 'https://huggingface.co' }, repo: { type: 'string', multiple: true } },
  })
  const chosen = Object.fromEntries((values.repo ?? []).map((pair) => pair.split('=')))
  const { VOICE_MODELS } = await import('../src/main/voice/catalog.ts')
  const pins = JSON.parse(readFileSync(pinFile, 'utf8'))
  for (const { id, files } of VOICE_MODELS) {
    const repositories = chosen[id] ? [chosen[id]] : owners.map((owner) => `${owner}/${names[id]}`)
    for (const repo of repositories) {
      try {
        pins[id] = await pinFrom(values.hub, repo, files)
        console.log(`${id}: ${repo} at ${pins[id].revision}`)
        break
      } catch (error) {
        console.warn(`${id}: ${error instanceof Error ? error.message : String(error)}`)
      }
    }
    if (!pins[id]) process.exitCode = 1
  }
  writeFileSync(pinFile, `${JSON.stringify(pins, null, 2)}\n`)
}
