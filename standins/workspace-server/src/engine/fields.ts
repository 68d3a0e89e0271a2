import { refuse } from './refusal.ts'

/** Describes a field of a request. `read` returns the value to store, or the end of the error message "… must be …". */
export interface Field {
  read: (value: unknown) => { value: unknown } | { must: string }
  /** The field can be omitted, and null removes it. */
  optional?: boolean
  /** The default value for a new record. */
  initial?: unknown
}

const field = (must: string, accepts: (value: unknown) => boolean): Field => ({
  read: (value) => (accepts(value) ? { value } : { must }),
})

export const optional = (inner: Field): Field => ({ ...inner, optional: true })
export const initially = (value: unknown, inner: Field): Field => ({ ...inner, initial: value })

export const text = (min = 0, max = 200_000): Field => ({
  read(value) {
    if (typeof value !== 'string') return { must: 'be a text' }
    const kept = min > 0 ? value.trim() : value
    if (kept.length < min) return { must: min === 1 ? 'not be empty' : `have at least ${min} characters` }
    return kept.length > max ? { must: `have at most ${max} characters` } : { value: kept }
  },
})
/** The text of a document or the description of an issue. People paste whole logs into them. */
export const longText = text(0, 5_000_000)
export const flag = field('be true or false', (value) => typeof value === 'boolean')
export const number = field('be a number', (value) => typeof value === 'number' && Number.isFinite(value))
export const oneOf = (...values: string[]): Field =>
  field(`be one of ${values.join(', ')}`, (value) => values.includes(value as string))
export const colour = field('be a colour such as #2f6fde', (value) => /^#[\da-f]{6}$/i.test(String(value)))
export const day = field(
  'be a day such as 2026-01-31',
  (value) =>
    /^\d{4}-\d\d-\d\d$/.test(String(value)) &&
    new Date(`${value as string}T00:00:00Z`).toISOString().startsWith(value as string),
)
export const time = field('be a time', (value) => typeof value === 'string' && !Number.isNaN(Date.parse(value)))
export const record = field(
  'be a record',
  (value) => typeof value === 'object' && value !== null && !Array.isArray(value),
)
export const list = (of: Field): Field =>
  field('be a list of such values', (value) => Array.isArray(value) && value.every((item) => 'value' in of.read(item)))
/** Any value, stored as it is sent. Only the client knows its format. */
export const anything: Field = { read: (value) => ({ value }) }

export type Fields = Record<string, Field>

/** Validates the fields of a request. Unknown fields are ignored, because newer clients send more of them. */
export function readFields(fields: Fields, body: Record<string, unknown>, whole: boolean): Record<string, unknown> {
  const values: Record<string, unknown> = {}
  for (const [name, rule] of Object.entries(fields)) {
    const given = body[name]
    if (given === undefined || (given === null && (rule.optional || rule.initial !== undefined))) {
      if (whole && rule.initial !== undefined) values[name] = structuredClone(rule.initial)
      else if (given === null) values[name] = undefined
      else if (whole && !rule.optional) missing(name)
      continue
    }
    const read = rule.read(given)
    if ('must' in read) refuse(400, `${sentence(name)} must ${read.must}.`, { code: 'invalid_field', field: name })
    else values[name] = read.value
  }
  return values
}

const missing = (name: string) => refuse(400, `${sentence(name)} is missing.`, { code: 'invalid_field', field: name })

const sentence = (name: string) => name.charAt(0).toUpperCase() + name.slice(1).replaceAll('_', ' ')

/** Reads a text that is only compared with stored values, so it needs no further validation. */
export const textIn = (body: Record<string, unknown>, name: string): string => {
  const value = body[name]
  return typeof value === 'string' ? value : ''
}
