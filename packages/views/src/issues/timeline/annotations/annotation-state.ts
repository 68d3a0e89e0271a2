import { isSamePassage } from '@quorvel/core/drafts/comment-draft-store.ts'
import type { PendingAnnotation, ReplyAnnotation } from '@quorvel/core/drafts/reply-annotations.ts'
import type { DismissalReason } from './use-annotation-dismissal.ts'
import type { CapturedSelection } from './visible-text.ts'

/** What the reader is doing: selecting a passage, writing a note on it, or sending the reply from the open note. */
export type AnnotationState =
  | { is: 'idle' }
  /** Text is selected, and the button to add a note is shown beside it. */
  | { is: 'selected'; passage: CapturedSelection; isTooLong: boolean }
  | {
      is: 'writing' | 'sending'
      passage: CapturedSelection
      pending: PendingAnnotation
      /** The note as it is in the draft. Empty for a new one. */
      savedNote: string
      /** The draft can't hold more annotations. */
      isRefused: boolean
      /** An event that closes the note. It only takes effect if the reader agrees to discard the unsaved text. */
      asking?: ClosingEvent | undefined
    }

export type WritingState = Extract<AnnotationState, { pending: unknown }>

type ClosingEvent =
  | { is: 'selected'; passage: CapturedSelection; isTooLong?: boolean }
  | { is: 'opened'; passage: CapturedSelection; pending: PendingAnnotation }
  /** `click` does what was pressed outside of the note. */
  | { is: 'dismissed'; reason: DismissalReason; click?: (() => void) | undefined }

export type AnnotationEvent =
  | ClosingEvent
  | { is: 'discarded' }
  | { is: 'kept' }
  /** An editor that unmounts reports its last text, possibly when its note has been closed. */
  | { is: 'typed'; id: string; note: string }
  | { is: 'saved'; annotation: ReplyAnnotation }
  | { is: 'refused' }
  | { is: 'closed' }
  | { is: 'sending' }
  | { is: 'sent' }
  /** The annotations of the draft or the text in the page have changed. */
  | {
      is: 'located'
      annotations: readonly ReplyAnnotation[]
      /** The unfinished note in the draft. */
      stored: PendingAnnotation | undefined
      find: (annotation: ReplyAnnotation) => CapturedSelection | undefined
    }

export const IDLE: AnnotationState = { is: 'idle' }

export const isWriting = (state: AnnotationState): state is WritingState => 'pending' in state

/** The open note, if its text differs from the saved one. */
export const unsavedNote = (state: AnnotationState): PendingAnnotation | undefined =>
  isWriting(state) && state.pending.annotation.note.trim() !== state.savedNote.trim() ? state.pending : undefined

/** Returns the same object if the event has no meaning in the current state. */
export function nextAnnotationState(state: AnnotationState, event: AnnotationEvent): AnnotationState {
  switch (event.is) {
    case 'selected':
    case 'opened':
    case 'dismissed':
      if (!isWriting(state)) return close(event)
      if (state.is === 'sending' || state.asking) return state
      // The user was already asked about the unsaved note when the focus left it, so typing elsewhere doesn't ask again.
      if (event.is === 'dismissed' && event.reason === 'typing') return state
      if (event.is === 'opened' && event.pending.annotation.id === state.pending.annotation.id) return state
      return unsavedNote(state) ? { ...state, asking: event } : close(event)
    case 'closed':
      return IDLE
    case 'located':
      return locate(state, event)
  }
  if (!isWriting(state)) return state
  const { annotation, existing } = state.pending
  switch (event.is) {
    case 'discarded':
      return state.asking ? close(state.asking) : state
    case 'kept':
      return { ...state, asking: undefined }
    case 'typed':
      if (state.is === 'sending' || event.id !== annotation.id) return state
      return { ...state, pending: { annotation: { ...annotation, note: event.note }, existing }, isRefused: false }
    case 'saved':
      return { ...state, pending: { annotation: event.annotation, existing: true }, savedNote: event.annotation.note }
    case 'refused':
      return { ...state, isRefused: true }
    case 'sending':
      return { ...state, is: 'sending' }
    case 'sent':
      return { ...state, is: 'writing' }
  }
}

function close(event: ClosingEvent): AnnotationState {
  if (event.is === 'dismissed') return IDLE
  const { passage } = event
  return event.is === 'selected'
    ? { is: 'selected', passage, isTooLong: event.isTooLong ?? false }
    : write(passage, event.pending, event.pending.annotation.note)
}

const write = (passage: CapturedSelection, pending: PendingAnnotation, savedNote: string): AnnotationState => ({
  is: 'writing',
  passage,
  pending,
  savedNote,
  isRefused: false,
})

/** Finds the passage again after the page has changed, and reopens the unfinished note of a draft. */
function locate(
  state: AnnotationState,
  { annotations, stored, find }: Extract<AnnotationEvent, { is: 'located' }>,
): AnnotationState {
  const savedAs = ({ annotation }: PendingAnnotation) => annotations.find(({ id }) => id === annotation.id)
  if (state.is === 'idle') {
    const saved = stored && savedAs(stored)
    const passage = stored && (saved || !stored.existing) && find(stored.annotation)
    return passage ? write(passage, stored, saved?.note ?? '') : state
  }
  if (state.is === 'selected') {
    const saved = annotations.find((annotation) => isSamePassage(annotation, state.passage))
    const passage = saved ? find(saved) : state.passage.element.isConnected && state.passage
    return passage ? { ...state, passage } : IDLE
  }
  // A saved annotation that is missing in the draft was sent or removed.
  if (state.pending.existing && !savedAs(state.pending)) return IDLE
  return { ...state, passage: find(state.pending.annotation) ?? state.passage }
}
