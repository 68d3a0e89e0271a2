import type { ReplyAnnotation } from '@quorvel/core/drafts/reply-annotations.ts'
import { expect, it } from 'vitest'
import {
  IDLE,
  nextAnnotationState,
  type AnnotationEvent,
  type AnnotationState,
  type WritingState,
} from './annotation-state.ts'
import type { CapturedSelection } from './visible-text.ts'

const annotation = (id: string, note = ''): ReplyAnnotation => ({
  id,
  sourceCommentId: 'comment',
  sourceActorName: 'Mira',
  quote: `Quote of ${id}`,
  start: 0,
  prefix: '',
  suffix: '',
  note,
})
const passageOf = (id: string, isConnected = true) =>
  ({ ...annotation(id), range: {}, element: { isConnected } }) as unknown as CapturedSelection
const passage = passageOf('a')

const selected: AnnotationState = { is: 'selected', passage, isTooLong: false }
const writing = (note: string, savedNote = '', existing = savedNote !== ''): WritingState => ({
  is: 'writing',
  passage,
  pending: { annotation: annotation('a', note), existing },
  savedNote,
  isRefused: false,
})
const sending: AnnotationState = { ...writing('New', 'New'), is: 'sending' }

const open = (id: string): AnnotationEvent => ({
  is: 'opened',
  passage: passageOf(id),
  pending: { annotation: annotation(id, 'Saved'), existing: true },
})
const escape: AnnotationEvent = { is: 'dismissed', reason: 'escape' }
const type = (note: string, id = 'a'): AnnotationEvent => ({ is: 'typed', id, note })
/** `shown` are the annotations whose passages are in the page. */
const locate = (annotations: ReplyAnnotation[], stored?: ReplyAnnotation, shown = ['a', 'b']): AnnotationEvent => ({
  is: 'located',
  annotations,
  stored: stored && { annotation: stored, existing: annotations.some(({ id }) => id === stored.id) },
  find: ({ id }) => (shown.includes(id) ? passageOf(id) : undefined),
})

it.each<{ when: string; from: AnnotationState; events: AnnotationEvent[]; to: AnnotationState }>([
  { when: 'text is selected', from: IDLE, events: [{ is: 'selected', passage }], to: selected },
  { when: 'a selection is dismissed', from: selected, events: [escape], to: IDLE },
  { when: 'a note has no text yet', from: writing(''), events: [escape], to: IDLE },
  { when: 'a saved note has not changed', from: writing('Old', 'Old'), events: [escape], to: IDLE },
  { when: 'text is typed', from: writing(''), events: [type('New')], to: writing('New') },
  {
    when: 'the text is kept',
    from: writing('New'),
    events: [escape, { is: 'kept' }],
    to: { ...writing('New'), asking: undefined },
  },
  { when: 'the text is discarded', from: writing('New'), events: [escape, { is: 'discarded' }], to: IDLE },
  {
    when: 'the text is discarded for another passage',
    from: writing('New'),
    events: [{ is: 'selected', passage: passageOf('b') }, { is: 'discarded' }],
    to: { ...selected, passage: passageOf('b') },
  },
  {
    when: 'the reply could not be sent',
    from: writing('New'),
    events: [{ is: 'sending' }, { is: 'saved', annotation: annotation('a', 'New') }, { is: 'sent' }],
    to: writing('New', 'New'),
  },
  {
    when: 'the page was reloaded in the middle of a new note',
    from: IDLE,
    events: [locate([], annotation('a', 'New'))],
    to: writing('New'),
  },
  {
    when: 'the page was reloaded in the middle of a saved note',
    from: IDLE,
    events: [locate([annotation('a', 'Old')], annotation('a', 'New'))],
    to: writing('New', 'Old'),
  },
  { when: 'the reply was sent', from: writing('Old', 'Old'), events: [locate([])], to: IDLE },
  { when: 'the reply is sent from the note', from: sending, events: [locate([]), { is: 'sent' }], to: IDLE },
  {
    when: 'the selected text is no longer in the page',
    from: { ...selected, passage: passageOf('a', false) },
    events: [locate([])],
    to: IDLE,
  },
])('goes on when $when', ({ from, events, to }) => {
  expect(events.reduce(nextAnnotationState, from)).toEqual(to)
})

it.each<{ when: string; from: AnnotationState; event: AnnotationEvent }>([
  { when: 'the same note is opened again', from: writing('New', 'Old'), event: open('a') },
  { when: 'a closed note reports its last text', from: IDLE, event: type('New') },
  { when: 'another note reports its last text', from: writing('New'), event: type('Old', 'b') },
  { when: 'the reply is being sent', from: sending, event: escape },
  { when: 'the reply is being sent', from: sending, event: type('Newer') },
  { when: 'an unfinished note has lost its passage', from: IDLE, event: locate([], annotation('a', 'New'), []) },
])('ignores "$event.is" when $when', ({ from, event }) => {
  expect(nextAnnotationState(from, event)).toBe(from)
})

it.each([escape, open('b'), { is: 'selected', passage: passageOf('b') } as const])(
  'keeps unsaved text until the answer when "$is" would close the note',
  (event) => {
    expect(nextAnnotationState(writing('New'), event)).toEqual({ ...writing('New'), asking: event })
  },
)
