/*
 * Checks how stored settings are parsed, written back and compared.
 */
import { expect, it } from 'vitest'
import {
  openclawRuntimeConfigEquals,
  parseOpenclawRuntimeConfig,
  serializeOpenclawRuntimeConfig,
} from './openclaw-config.ts'

const gateway = { host: 'h', port: 8080, tls: true, token: '***' }

// Modes are case-sensitive and a port must be a positive number, so "Gateway" and "8080" are
// dropped. A false tls survives reading but isn't stored, which leaves the gateway empty and
// removes it too.
it.each([
  [null, {}, {}],
  [[{ mode: 'local' }], {}, {}],
  [{ mode: 'Gateway', model_override: ' ', gateway: { host: '', port: '8080' } }, {}, {}],
  [{ model_override: ' big ', gateway: { port: -1 } }, { modelOverride: 'big' }, { model_override: 'big' }],
  [{ mode: 'gateway', gateway: { tls: false } }, { mode: 'gateway', gateway: { tls: false } }, { mode: 'gateway' }],
  [
    { mode: 'gateway', gateway, other: 1 },
    { mode: 'gateway', gateway },
    { mode: 'gateway', gateway },
  ],
])('%j is read as %j and stored as %j', (raw, read, stored) => {
  expect(parseOpenclawRuntimeConfig(raw)).toEqual(read)
  expect(serializeOpenclawRuntimeConfig(parseOpenclawRuntimeConfig(raw))).toEqual(stored)
})

// Missing fields equal their defaults: local mode, port 0, no tls. A changed token alone makes
// configurations differ.
it.each([
  [{}, { mode: 'local', gateway: { tls: false, port: 0 } }, true],
  [{ gateway }, { gateway: { ...gateway, token: 'new' } }, false],
] as const)('%j and %j mean the same: %s', (a, b, same) => expect(openclawRuntimeConfigEquals(a, b)).toBe(same))
