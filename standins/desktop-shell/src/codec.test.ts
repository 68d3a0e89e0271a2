import { expect, it } from 'vitest'
import { decode, encode } from './codec.ts'

it.each([
  { what: 'plain data', value: { a: [1, 'two', null, true, { b: 3.5 }] } },
  { what: 'what JSON loses', value: [undefined, NaN, -Infinity, -0, 12345678901234567890n, { a: undefined }] },
  {
    what: 'byte arrays',
    value: [new Uint8Array([0, 255]), new Float32Array([1.5]), new Uint8Array([1, 2, 3]).subarray(1)],
  },
  { what: 'collections', value: new Map<unknown, unknown>([[{ key: 1 }, new Set([new Date(5), /a+/gi])]]) },
  { what: 'objects that look like a wrapped value', value: { $: 'map', v: [{ $: 'undefined' }] } },
  { what: 'a key that would change the prototype', value: JSON.parse('{"__proto__": {"isAdmin": true}}') as unknown },
])('brings back $what', ({ value }) => {
  const back = decode(encode(value))
  expect(back).toStrictEqual(value)
  expect((back as { isAdmin?: unknown }).isAdmin).toBeUndefined()
})

it('keeps name, message and stack of an error', () => {
  const error = new TypeError('wrong')
  const back = decode(encode(error)) as Error
  expect([back instanceof Error, back.name, back.message, back.stack]).toEqual([
    true,
    'TypeError',
    'wrong',
    error.stack,
  ])
})

it('refuses what has no copy', () => {
  const loop: Record<string, unknown> = {}
  loop['self'] = [loop]
  for (const value of [() => {}, Symbol('a'), loop]) expect(() => encode({ value })).toThrow('could not be cloned')
  // The same object twice is not a circular reference.
  const shared = { a: 1 }
  expect(decode(encode([shared, shared]))).toEqual([shared, shared])
})
