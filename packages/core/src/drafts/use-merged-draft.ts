import { useMemo, useState } from 'react'
import { isSameValue } from '../lib/is-same-value.ts'
import { mergeEdit } from './merge-edit.ts'

interface Held<Value> {
  /** The saved value that `draft` started from. */
  base: Value
  draft: Value
  /** What was sent last, while there is no response. It stays if the response was lost. */
  sent?: Value
}

/** Applies the changes in the draft to a newer value. What the person has sent doesn't count as somebody else's change. */
function rebased<Value>({ base, draft, sent }: Held<Value>, current: Value, merge: typeof mergeEdit<Value>) {
  const theirs = sent === undefined ? current : merge(sent, current, base)
  return { base: theirs, draft: merge(base, draft, theirs) }
}

/**
 * The draft of a form. It follows what others save while the form is open, except where the person has changed the same
 * thing. So a request can contain more than the person has changed, and still undo nobody's work.
 *
 * @param cached The saved value from the cache, not a copy from when the form was opened.
 * @param merge Pass `mergeSet` for a list whose order has no meaning, such as the people with access.
 */
export function useMergedDraft<Value>(cached: Value, merge: typeof mergeEdit<Value> = mergeEdit) {
  const [held, setHeld] = useState<Held<Value>>({ base: cached, draft: cached })
  /** The value that was just saved, until the cache has changed too. */
  const [stored, setStored] = useState<{ value: Value; cached: Value }>()
  const [isSaving, setSaving] = useState(false)
  if (stored && !isSameValue(cached, stored.cached)) setStored(undefined)
  const saved = stored ? stored.value : cached
  const { draft } = useMemo(() => rebased(held, saved, merge), [held, saved, merge])
  const edit = (change: (draft: Value) => Value) =>
    setHeld((now) => {
      const next = rebased(now, saved, merge)
      return { ...now, ...next, draft: change(next.draft) }
    })
  return {
    draft,
    isEdited: !isSameValue(draft, saved) || (isSaving && !isSameValue(draft, held.sent)),
    isSaving,
    edit,
    /** Edits some fields of a record. */
    change: (fields: Partial<Value>) => edit((before) => ({ ...before, ...fields })),
    /**
     * Saves the draft. If the form stays open, it keeps what is typed during the request.
     *
     * @param read Returns the value as it is saved now, for a request that replaces all of it. `fetchQuery` only asks the
     *   server if the cached value is out of date. Without events for it, pass `staleTime: 0`.
     */
    save: async <Answer>(send: (draft: Value) => Promise<Answer>, read?: () => Promise<Value>): Promise<Answer> => {
      setSaving(true)
      try {
        const current = read ? await read() : saved
        const { draft: sent } = rebased(held, current, merge)
        setHeld((now) => ({ ...rebased(now, current, merge), sent }))
        const answer = await send(sent)
        setHeld((now) => ({ base: sent, draft: now.draft }))
        setStored({ value: sent, cached })
        return answer
      } finally {
        setSaving(false)
      }
    },
  }
}
