import { z } from 'zod'

// The page's security policy forbids generated code, and even the attempt would be reported as a violation.
z.config({ jitless: true })

/**
 * Building blocks for response schemas. An invalid or missing value becomes a harmless default, so that one bad field
 * doesn't empty a whole list. Only essential fields such as the id are required.
 */

/** A record. Fields that the schema doesn't name are kept at runtime, but aren't in its type. */
export const record = <Shape extends z.ZodRawShape>(shape: Shape) =>
  z.looseObject(shape) as unknown as z.ZodObject<Shape>

/** `instead` replaces an invalid or missing value. With `catch` alone, the input type would require the field. */
export const lenient = <Schema extends z.ZodType>(schema: Schema, instead: z.output<Schema>) =>
  schema.catch(instead) as unknown as z.ZodDefault<Schema>

export const text = lenient(z.string(), '')
export const textOrNull = lenient(z.string().nullable(), null)
export const number = lenient(z.number(), 0)
export const numberOrNull = lenient(z.number().nullable(), null)
export const flag = lenient(z.boolean(), false)
export const texts = lenient(z.array(z.string()), [])
export const anyRecord = lenient(z.record(z.string(), z.unknown()), {})
export const listOf = <Schema extends z.ZodType>(row: Schema) => lenient(z.array(row), [])

/** Absent if it is missing, null or of another type. */
export const maybe = <Schema extends z.ZodType>(schema: Schema) =>
  schema.optional().catch(undefined as z.output<Schema>) as unknown as z.ZodOptional<Schema>

/** One of a known set of words. Unknown words from newer servers are accepted. */
export const word = <Word extends string>() => z.custom<Word>((value) => typeof value === 'string')
