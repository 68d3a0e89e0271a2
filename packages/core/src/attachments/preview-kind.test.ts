import { expect, it } from 'vitest'
import { canOpenPreview, getPreviewKind, structuredFormat } from './preview-kind.ts'

it.each([
  ['application/pdf; charset=binary', 'plan', 'pdf'],
  ['video/mp4', 'notes.md', 'video'],
  ['', 'Voice.OPUS', 'audio'],
  [' Image/PNG ', 'x', 'image'],
  ['image/heic', 'photo.heic', undefined],
  ['text/plain', 'README.md', 'markdown'],
  ['text/html; charset=utf-8', 'report', 'html'],
  ['application/vnd.ms-excel', 'numbers.csv', 'table'],
  ['text/plain', 'data.jsonl', 'structured'],
  ['application/octet-stream', 'src/main.rs', 'text'],
  ['application/octet-stream', 'deploy/Dockerfile', 'text'],
  ['video/mp2t', 'src/main.ts', 'text'],
  ['application/zip', 'all.zip', undefined],
  ['', '', undefined],
])('%s %s is shown as %s', (type, name, kind) => {
  expect(getPreviewKind(type, name)).toBe(kind)
})

it('opens text only by its record, and reads JSON Lines as such whatever the server calls them', () => {
  expect([canOpenPreview('markdown', false), canOpenPreview('pdf', false), canOpenPreview(undefined, true)]).toEqual([
    false,
    true,
    false,
  ])
  expect(structuredFormat('application/json', 'log.jsonl')).toBe('jsonl')
})
