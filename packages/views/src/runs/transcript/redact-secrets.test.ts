import { expect, it } from 'vitest'
import { redactSecrets } from './redact-secrets.ts'
import { clip } from './trace-event-text.ts'

// Built from parts, so that secret scanners don't report this file.
const key = (prefix: string) => `${prefix}${'aB3dE6gH9'.repeat(4)}`
const keyLabel = ['RSA', 'PRIVATE', 'KEY'].join(' ')
const pem = (line: string) => [`-----BEGIN ${keyLabel}-----`, line, line, `-----END ${keyLabel}-----`]

it.each([
  [`curl -H "Authorization: Bearer ${key('')}" /api`, 'curl -H "Authorization: Bearer [hidden]" /api'],
  ['-H "authorization: Basic dXNlcjpwYXNz"', '-H "authorization: Basic [hidden]"'],
  ["-H 'X-Api-Key: hunter2'", "-H 'X-Api-Key: [hidden]'"],
  [`git clone https://ann:${key('ghp_')}@code.example/a`, 'git clone https://ann:[hidden]@code.example/a'],
  ['postgres://app:p@ss:w0rd@db:5432/app', 'postgres://app:[hidden]@db:5432/app'],
  [`use ${key('sk-ant-')}, ${key('AKIA')} and ${key('qvp_')}.`, 'use sk-[hidden], AKIA[hidden] and qvp_[hidden]'],
  ['PASSWORD=hunter2 npm test', 'PASSWORD=[hidden] npm test'],
  ['export DB_PASSWORD="two words" && run', 'export DB_PASSWORD="[hidden]" && run'],
  ['{\n  "apiKey": "a\\"b",\n  "name": "x"\n}', '{\n  "apiKey": "[hidden]",\n  "name": "x"\n}'],
  [
    String.raw`"command": "post '{\"password\": \"hunter2\"}'"`,
    String.raw`"command": "post '{\"password\": \"[hidden]\"}'"`,
  ],
])('masks the secret in %s', (text, masked) => {
  expect(redactSecrets(text)).toBe(masked)
  expect(redactSecrets(masked)).toBe(masked)
})

it.each([
  'max_tokens=4096 PASSWORD_FILE=/run/secrets/db',
  'PASSWORD=$DB_PASSWORD run',
  'const token = readToken(request)',
  'if (token === undefined || password == null) throw new Error("No token")',
  'interface Login { password: string; token?: string }',
  "text.includes('-----BEGIN PRIVATE KEY-----') && refuse(text)",
  'See http://localhost:3000',
  'npm_config_user_agent task-list sk-folding-cube-wrapper rest',
  'Basic usage of a bearer token in 3 steps',
  'mail ann@example.com about http://localhost:3000/?to=bob@example.com',
])('leaves %s', (text) => expect(redactSecrets(text)).toBe(text))

it('masks private keys line by line, also a single line of one', () => {
  const line = key('MII').repeat(2).slice(0, 64)
  const masked = redactSecrets(['before', ...pem(line), 'after'].join('\n')).split('\n')
  expect(masked).toEqual(['before', pem('')[0], '[hidden]', '[hidden]', pem('')[3], 'after'])
  expect(redactSecrets(line)).toBe('[hidden]')
  expect(redactSecrets(JSON.stringify({ key: pem(line).join('\n') }))).not.toContain(line)
})

it('masks what a cut has left of a secret', () => {
  const secret = key('')
  for (const text of [
    `curl -H "Authorization: Bearer ${secret}"`,
    `login ${key('ghp_')}`,
    `login ${key('sk-')}`,
    `psql postgres://app:${secret}@db`,
    `API_KEY="${secret}"`,
    pem(secret).join('\n'),
  ])
    for (let kept = 4; kept < secret.length; kept += 5) {
      const end = text.indexOf(secret.slice(0, 9)) + kept
      expect(redactSecrets(text.slice(0, end)), text).not.toContain(secret.slice(0, 4))
      expect(redactSecrets(clip(text, end)), text).not.toContain(secret.slice(0, 4))
    }
})

it('stays fast on long texts', () => {
  const started = performance.now()
  redactSecrets(`${'a-'.repeat(50_000)}\n${'token '.repeat(20_000)}\n${'x'.repeat(100_000)}\n${' '.repeat(100_000)}`)
  expect(performance.now() - started).toBeLessThan(1000)
})
