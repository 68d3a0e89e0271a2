import { z } from 'zod'

// The page's security policy forbids code made of text, and even the attempt would be reported.
z.config({ jitless: true })

/**
 * What schemas of answers are made of. A wrong or missing value becomes a harmless one, so that one odd field of one row does
 * not empty a list. Only what a record is nothing without, such as its id, is required.
 */

/** A record. Fields that the schema does not name are carried along, though its type does not tell of them. */
export const record = <Shape extends z.ZodRawShape>(shape: Shape) =>
  z.looseObject(shape) as unknown as z.ZodObject<Shape>

/** `instead` takes the place of a wrong value and of a missing one. The type of `catch` alone asks for the field. */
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

/** Absent when it is missing, null or of another type. */
export const maybe = <Schema extends z.ZodType>(schema: Schema) =>
  schema.optional().catch(undefined as z.output<Schema>) as unknown as z.ZodOptional<Schema>

/** One word of a known set. Newer servers may send others, which pass as they are. */
export const word = <Word extends string>() => z.custom<Word>((value) => typeof value === 'string')
