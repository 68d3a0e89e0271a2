/**
 * Encodes messages between the main process and pages as JSON. Values that JSON would lose or change (undefined, byte arrays,
 * maps, dates, …) are wrapped as `{ $: kind, v: value }`. Values that can't be cloned throw an error, as in Electron.
 */

type Json = null | boolean | number | string | Json[] | { [key: string]: Json }
type Bytes = Uint8Array<ArrayBuffer>

/** This file runs in Node, which has Buffer, and in pages, which have the new Base64 methods of Uint8Array. */
interface Base64Page {
  toBase64?(): string
}
const fromBase64 = (Uint8Array as unknown as { fromBase64?: (text: string) => Bytes }).fromBase64

const bytesToText = (bytes: Uint8Array) =>
  (bytes as Base64Page).toBase64?.() ?? Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('base64')
const textToBytes = (text: string): Bytes => fromBase64?.(text) ?? Uint8Array.from(Buffer.from(text, 'base64'))

const arrays = {
  Int8Array,
  Uint8Array,
  Uint8ClampedArray,
  Int16Array,
  Uint16Array,
  Int32Array,
  Uint32Array,
  Float32Array,
  Float64Array,
  BigInt64Array,
  BigUint64Array,
  DataView,
}

const wrap = (kind: string, value: Json): Json => ({ $: kind, v: value })

/** Encodes values that need special treatment, such as functions. Returns undefined for all others. */
export type Special = (value: object) => Json | undefined

function pack(value: unknown, special: Special | undefined, above: Set<object>): Json {
  switch (typeof value) {
    case 'undefined':
      return wrap('undefined', null)
    case 'bigint':
      return wrap('bigint', String(value))
    case 'number':
      return Number.isFinite(value) && !Object.is(value, -0)
        ? value
        : wrap('number', Object.is(value, -0) ? '-0' : String(value))
    case 'string':
    case 'boolean':
      return value
    case 'symbol':
      throw new TypeError('An object could not be cloned.')
  }
  if (value === null) return null
  const object = value as object
  const carried = special?.(object)
  if (carried !== undefined) return carried
  if (typeof value === 'function') throw new TypeError('An object could not be cloned.')
  if (above.has(object)) throw new TypeError('An object could not be cloned: it contains itself.')
  above.add(object)
  try {
    return packObject(object, (inner) => pack(inner, special, above))
  } finally {
    above.delete(object)
  }
}

function packObject(value: object, inner: (value: unknown) => Json): Json {
  if (Array.isArray(value)) return Array.from(value, inner)
  if (ArrayBuffer.isView(value)) {
    const name = Object.prototype.toString.call(value).slice(8, -1)
    return wrap('bytes', [name, bytesToText(new Uint8Array(value.buffer, value.byteOffset, value.byteLength))])
  }
  if (value instanceof ArrayBuffer) return wrap('bytes', ['ArrayBuffer', bytesToText(new Uint8Array(value))])
  if (value instanceof Date) return wrap('date', value.getTime())
  if (value instanceof RegExp) return wrap('pattern', [value.source, value.flags])
  if (value instanceof Map)
    return wrap(
      'map',
      Array.from(value, ([key, entry]) => [inner(key), inner(entry)]),
    )
  if (value instanceof Set) return wrap('set', Array.from(value, inner))
  if (value instanceof Error) return wrap('error', [value.name, value.message, value.stack ?? ''])
  const entries = Object.entries(value).map(([key, entry]) => [key, inner(entry)] as [string, Json])
  return '$' in value ? wrap('object', entries) : Object.fromEntries(entries)
}

function unpack(value: Json, special: ((kind: string, value: Json) => unknown) | undefined): unknown {
  if (typeof value !== 'object' || value === null) return value
  const inner = (part: Json) => unpack(part, special)
  if (Array.isArray(value)) return value.map(inner)
  const kind = value['$']
  if (typeof kind !== 'string') {
    const result: Record<string, unknown> = {}
    for (const key in value) {
      // A plain assignment to "__proto__" would change the object's prototype.
      if (key === '__proto__') Object.defineProperty(result, key, { value: inner(value[key]!), enumerable: true })
      else result[key] = inner(value[key]!)
    }
    return result
  }
  const held = value['v'] as never
  switch (kind) {
    case 'undefined':
      return undefined
    case 'bigint':
      return BigInt(held)
    case 'number':
      return Number(held)
    case 'bytes': {
      const [name, text] = held as [keyof typeof arrays | 'ArrayBuffer', string]
      const { buffer } = textToBytes(text)
      if (name === 'ArrayBuffer') return buffer
      const View = arrays[name] as new (buffer: ArrayBuffer) => ArrayBufferView
      return new View(buffer)
    }
    case 'date':
      return new Date(held)
    case 'pattern':
      return new RegExp(held[0], held[1])
    case 'map':
      return new Map((held as [Json, Json][]).map(([key, entry]) => [inner(key), inner(entry)]))
    case 'set':
      return new Set((held as Json[]).map(inner))
    case 'error': {
      const [name, message, stack] = held as [string, string, string]
      return Object.defineProperties(new Error(message), {
        name: { value: name, configurable: true, writable: true },
        stack: { value: stack, configurable: true, writable: true },
      })
    }
    case 'object':
      return Object.fromEntries((held as [string, Json][]).map(([key, entry]) => [key, inner(entry)]))
    default:
      return special?.(kind, held)
  }
}

export const encode = (value: unknown, special?: Special): string => JSON.stringify(pack(value, special, new Set()))
export const decode = (text: string, special?: (kind: string, value: Json) => unknown): unknown =>
  unpack(JSON.parse(text) as Json, special)
