import { createHash } from 'node:crypto'
import { gone } from '../engine/refusal.ts'
import { open } from '../engine/routes.ts'
import { practiceModelFiles } from '../speech-models/practice-models.ts'

/** Where a development run of the application gets its speech models: the real hubs have none that is small enough to practise with. */
const REVISION = 'practice'
const files = practiceModelFiles['sense-voice']()

const catalog = {
  models: [
    {
      id: 'practice-tones',
      name: 'Practice model',
      author: 'Quorvel',
      licenseUrl: 'https://quorvel.example/practice-models',
      repo: 'practice/tones',
      revision: REVISION,
      languages: ['en'],
      languageHint: false,
      hotwords: false,
      recognizer: 'sense-voice',
      files: Object.entries(files).map(([name, content]) => ({
        name,
        size: content.length,
        sha256: createHash('sha256').update(content).digest('hex'),
      })),
    },
  ],
}

export const speechHubRoutes = [
  open('GET /speech-hub/catalog.json', () => catalog),
  open('GET /speech-hub/practice/tones/resolve/:revision/:file', ({ params, request }) => {
    const content = files[params['file'] as keyof typeof files]
    if (params['revision'] !== REVISION || !content) return gone('file')
    const from = Number(/^bytes=(\d+)-$/.exec(request?.headers.get('range') ?? '')?.[1] ?? 0)
    return new Response(new Uint8Array(content.subarray(from)), { status: from > 0 ? 206 : 200 })
  }),
]
