import { isSameValue } from '../lib/is-same-value.ts'
import { errorCode } from './error-code.ts'

/**
 * Saves fields of a record that the server refuses if the record has changed meanwhile. If the response to the first
 * attempt gets lost, it refuses the second one as well, because the first one has changed the record. That's no conflict.
 */
export async function saveOnce<Saved extends object, Answer>(
  fields: object,
  save: () => Promise<Answer>,
  read: () => Promise<Saved | undefined>,
): Promise<Answer | Saved> {
  try {
    return await save()
  } catch (error) {
    const saved = errorCode(error) === 'revision_conflict' ? await read() : undefined
    const isSaved = saved && Object.entries(fields).every(([field, value]) => isSameValue(saved[field as never], value))
    if (!isSaved) throw error
    return saved
  }
}
