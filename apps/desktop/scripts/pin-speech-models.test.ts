import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, it, onTestFinished } from 'vitest'
import { pinFrom } from './pin-speech-models.mjs'

it('pins a repository whose files have the expected sizes, and no other', async () => {
  const answers: Record<string, unknown> = {
    '/api/models/owner/model': { sha: 'r1' },
    '/api/models/owner/model/tree/r1?recursive=true': [
      { path: 'model.onnx', size: 900, lfs: { oid: 'digest-of-the-large-one' } },
      { path: 'tokens.txt', size: 5 },
    ],
    '/owner/model/resolve/r1/tokens.txt': 'hello',
  }
  const server = createServer(({ url = '' }, response) => {
    const answer = answers[url]
    response
      .writeHead(answer === undefined ? 404 : 200)
      .end(typeof answer === 'string' ? answer : JSON.stringify(answer))
  })
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready))
  onTestFinished(() => void server.close())
  const hub = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const files = [
    { name: 'model.onnx', size: 900 },
    { name: 'tokens.txt', size: 5 },
  ]
  expect(await pinFrom(hub, 'owner/model', files)).toEqual({
    repo: 'owner/model',
    revision: 'r1',
    files: {
      'model.onnx': 'digest-of-the-large-one',
      'tokens.txt': '2cf24dba5fb0a30e26e83b2ac5b9e29e1b161e5c1fa7425e73043362938b9824',
    },
  })
  await expect(pinFrom(hub, 'owner/model', [{ name: 'model.onnx', size: 901 }])).rejects.toThrow('instead of 901')
  await expect(pinFrom(hub, 'owner/other', files)).rejects.toThrow('answers 404')
})
