/** Writes small neural networks in ONNX format. It supports only what the practice speech models need. */

type Field = [number: number, value: string | number | Uint8Array]

function varint(value: number): number[] {
  const bytes: number[] = []
  let rest = BigInt.asUintN(64, BigInt(value))
  while (rest >= 128n) {
    bytes.push(Number(rest & 127n) | 128)
    rest >>= 7n
  }
  return [...bytes, Number(rest)]
}

function message(...fields: Field[]): Buffer {
  const parts = fields.map(([number, value]) => {
    if (typeof value === 'number') return Buffer.from([...varint(number * 8), ...varint(value)])
    const content = typeof value === 'string' ? Buffer.from(value) : value
    return Buffer.concat([Buffer.from([...varint(number * 8 + 2), ...varint(content.length)]), content])
  })
  return Buffer.concat(parts)
}

const all = (number: number, values: readonly (string | number | Uint8Array)[]): Field[] =>
  values.map((value) => [number, value])

const TYPES = { float: 1, int32: 6, int64: 7 }
export type ElementType = keyof typeof TYPES

/** An input or output. A dimension of variable size has a name instead of a number. */
export const value = (name: string, type: ElementType, shape: readonly (number | string)[]): Buffer => {
  const dimensions = shape.map((size) => message([typeof size === 'number' ? 1 : 2, size]))
  return message([1, name], [2, message([1, message([1, TYPES[type]], [2, message(...all(1, dimensions))])])])
}

export const tensor = (name: string, shape: readonly number[], numbers: ArrayLike<number>): Buffer =>
  message(...all(1, shape), [2, TYPES.float], [8, name], [9, new Uint8Array(Float32Array.from(numbers).buffer)])

export function node(
  operation: string,
  inputs: readonly string[],
  output: string,
  attributes: Record<string, number | readonly number[]> = {},
): Buffer {
  const written = Object.entries(attributes).map(([name, given]) =>
    typeof given === 'number' ? message([1, name], [3, given], [20, 2]) : message([1, name], ...all(8, given), [20, 7]),
  )
  return message(...all(1, inputs), [2, output], [3, output], [4, operation], ...all(5, written))
}

export interface Network {
  nodes: readonly Buffer[]
  constants: readonly Buffer[]
  inputs: readonly Buffer[]
  outputs: readonly Buffer[]
  metadata?: Record<string, string | number>
}

export function network({ nodes, constants, inputs, outputs, metadata = {} }: Network): Buffer {
  const graph = message(
    ...all(1, nodes),
    [2, 'practice'],
    ...all(5, constants),
    ...all(11, inputs),
    ...all(12, outputs),
  )
  const notes = Object.entries(metadata).map(([key, text]) => message([1, key], [2, String(text)]))
  return message([1, 8], [2, 'quorvel'], [7, graph], [8, message([2, 13])], ...all(14, notes))
}
