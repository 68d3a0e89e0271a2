/*
 * Builds two practice models when the module loads and serves them as a catalog plus downloadable
 * files. The sizes and hashes in the catalog come from the same buffers that the file route sends,
 * so an undisturbed download matches its entry. The routes are registered twice, plain and with a
 * fault segment, and that segment decides in bodyWithFault how the body is shaped.
 */
import { createHash } from 'node:crypto'
import { gone } from '../engine/refusal.ts'
import { open } from '../engine/routes.ts'
import { practiceModelFiles } from '../speech-models/practice-models.ts'

const REVISION = 'practice'

const MODELS = {
  tones: { id: 'practice-tones', name: 'Practice model', recognizer: 'sense-voice', languageHint: true },
  transducer: {
    id: 'practice-transducer',
    name: 'Second practice model',
    recognizer: 'nemo-transducer',
    languageHint: false,
  },
} as const

const filesOf: Record<string, Record<string, Buffer>> = Object.fromEntries(
  Object.entries(MODELS).map(([repository, { recognizer }]) => [repository, practiceModelFiles[recognizer]()]),
)

const catalog = {
  models: Object.entries(MODELS).map(([repository, model]) => ({
    ...model,
    author: 'Quorvel',
    licenseUrl: 'https://quorvel.example/practice-models',
    repo: `practice/${repository}`,
    revision: REVISION,
    languages: ['en'],
    hotwords: false,
    files: Object.entries(filesOf[repository]!).map(([name, content]) => ({
      name,
      size: content.length,
      sha256: createHash('sha256').update(content).digest('hex'),
    })),
  })),
}

/**
 * Keys of the form repository/file that were already sent with a changed byte. The set belongs to
 * the module, not to a request, so a repeated download of the same file arrives intact.
 */
const damaged = new Set<string>()

function bodyWithFault(fault: string | undefined, file: string, content: Buffer, from: number) {
  // Copies the bytes. The flip below would otherwise alter the shared buffer, and later downloads
  // would no longer match the hash in the catalog.
  const rest = new Uint8Array(content.subarray(from))
  // The middle is measured on the whole file, not on the requested rest. With 100 bytes, a start
  // at 0 gives bytes 0 to 49, and a resume at 50 or later gives an empty part.
  const firstHalf = new Uint8Array(content.subarray(from, Math.max(from, content.length >> 1)))
  if (fault === 'cut') return firstHalf
  // The stream is never closed, so the client gets the first half and then waits.
  if (fault === 'stalled') return new ReadableStream({ start: (body) => body.enqueue(firstHalf) })
  if (fault === 'damaged' && !damaged.has(file)) {
    damaged.add(file)
    rest[0]! ^= 1
  }
  return rest
}

/**
 * Simulates the host from which the application downloads speech models. Tests choose a fault by the URL:
 * `/speech-hub/cut` ends every file half way, `/speech-hub/stalled` stops there but keeps the connection open, and
 * `/speech-hub/damaged` changes a byte the first time it sends a file.
 */
const hubRoutes = (base: string) => [
  open(`GET ${base}/catalog.json`, () => catalog),
  open(`GET ${base}/practice/:repository/resolve/:revision/:file`, ({ params, request }) => {
    const { fault, repository = '', revision, file = '' } = params
    const content = filesOf[repository]?.[file]
    if (revision !== REVISION || !content) return gone('file')
    // Understands just the open form: "bytes=50-" starts at 50. A missing header or another form
    // of range starts at 0 and is answered with 200.
    const from = Number(/^bytes=(\d+)-$/.exec(request?.headers.get('range') ?? '')?.[1] ?? 0)
    const body = bodyWithFault(fault, `${repository}/${file}`, content, from)
    return new Response(body, { status: from > 0 ? 206 : 200 })
  }),
]

export const speechHubRoutes = [...hubRoutes('/speech-hub'), ...hubRoutes('/speech-hub/:fault')]
