import { afterEach, expect, it, vi } from 'vitest'
import { z } from 'zod'
import { noopLogger, type Logger } from '../logger.ts'
import { parseWithFallback, setSchemaLogger } from './parse.ts'

afterEach(() => setSchemaLogger(noopLogger))

it('keeps a screen alive when an answer does not fit, and says why without telling secrets', () => {
  const warn = vi.fn<Logger['warn']>()
  setSchemaLogger({ ...noopLogger, warn })
  const schema = z.looseObject({ issues: z.array(z.unknown()) })

  expect(parseWithFallback({ issues: [1], more: 2 }, schema, { issues: [] }, { endpoint: 'GET /api/issues' })).toEqual({
    issues: [1],
    more: 2,
  })
  expect(warn).not.toHaveBeenCalled()

  const received = {
    issues: null,
    token: 'qk_1',
    hooks: [{ signing_secret: 's', url: 'https://files.example/a?size=2&X-Signature=abc' }],
    custom_env: { DATABASE: 'x' },
    input_tokens: 12,
    has_secret: true,
  }
  expect(parseWithFallback(received, schema, null, { endpoint: 'GET /api/issues' })).toBeNull()
  expect(warn).toHaveBeenCalledExactlyOnceWith('API response failed schema validation: GET /api/issues', {
    endpoint: 'GET /api/issues',
    issues: [expect.objectContaining({ path: ['issues'] })],
    received: {
      issues: null,
      token: '[hidden]',
      hooks: [{ signing_secret: '[hidden]', url: 'https://files.example/a?size=2&X-Signature=[hidden]' }],
      custom_env: '[hidden]',
      input_tokens: 12,
      has_secret: true,
    },
  })
})
