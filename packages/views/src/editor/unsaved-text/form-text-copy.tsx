import { UnsavedTextKeeper } from '@quorvel/core/drafts/unsaved-text-keeper.ts'
import { useLeftTexts } from '@quorvel/core/drafts/use-left-texts.ts'
import { useOnClosed } from '@quorvel/ui/hooks/use-on-closed.ts'
import { useEffect, useState } from 'react'
import { LeftTexts } from './kept-text.tsx'

interface FormTextCopyProps {
  /** Identifies the record and the field that the text belongs to. */
  id: string
  saved: string
  text: string
}

/**
 * Keeps a copy of the long text in a form with a save button until the form is closed. If the window crashes before
 * that, the form shows the copy when it is opened again.
 */
export function FormTextCopy({ id, saved, text }: FormTextCopyProps) {
  const [keeper] = useState(() => new UnsavedTextKeeper('form', id))
  const { left, find, discard } = useLeftTexts('form', id, saved)
  useEffect(() => void find(), [find])
  useEffect(() => {
    if (text.trim() === saved.trim()) keeper.drop()
    else keeper.keep({ text, base: saved })
  }, [keeper, text, saved])
  useOnClosed(() => keeper.drop())
  return <LeftTexts left={left} onDiscard={discard} />
}
