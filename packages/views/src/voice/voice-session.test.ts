/*
 * Checks nextSession as a pure function, with one table of transitions and one of ignored events.
 * A row names just the fields that differ from IDLE, and both the starting and the expected state
 * are spread over IDLE before use. A field that an event should have cleared but left behind
 * therefore fails the comparison, even if the row doesn't mention it. The first table compares by
 * value, the second by object identity, because nextSession signals "no meaning here" by returning
 * its argument.
 */
import { expect, it } from 'vitest'
import { IDLE, nextSession, type VoiceEvent, type VoiceSessionState } from './voice-session.ts'

/**
 * Partial, so that a row can leave out what it shares with IDLE, such as submits: false or error:
 * null.
 */
type Session = Partial<VoiceSessionState>

/**
 * The default 'auto' gives mode 'pending'; 'toggle' gives 'strip' and 'hold' gives 'hud'.
 */
const press = (targetId: string, activation: 'auto' | 'toggle' | 'hold' = 'auto'): VoiceEvent => ({
  is: 'pressed',
  targetId,
  by: 'pointer',
  activation,
})
/**
 * No heldBy: the press is over, so the next press in 'a' ends the recording instead of being
 * ignored.
 */
const tap: Session = { targetId: 'a', mode: 'strip' }
/**
 * A release turns this into a tapped recording, a 'held' event into push-to-talk.
 */
const undecided: Session = { targetId: 'a', mode: 'pending', heldBy: 'pointer' }
const pushToTalk: Session = { targetId: 'a', mode: 'hud', heldBy: 'pointer' }
/**
 * canRetry goes with 'transcription-failed' alone. Other errors, such as 'no-speech', start a new
 * recording on retry.
 */
const failed: Session = { targetId: 'a', phase: 'error', error: 'transcription-failed', canRetry: true }

// Example: releasing push-to-talk while still 'requesting' clears heldBy, and stop() then switches
// 'hud' to 'strip' without leaving 'requesting'. The result is a tapped recording that waits for
// the microphone.
it.each<{ when: string; from: Session; event: VoiceEvent; to: Session }>([
  {
    when: 'a press may become a tap or a hold',
    from: {},
    event: press('a'),
    to: { ...undecided, phase: 'requesting' },
  },
  { when: 'presses are always held', from: {}, event: press('a', 'hold'), to: { ...pushToTalk, phase: 'requesting' } },
  {
    when: 'a press replaces the error of another composer',
    from: failed,
    event: press('b', 'toggle'),
    to: { targetId: 'b', phase: 'requesting', heldBy: 'pointer' },
  },
  {
    when: 'the microphone opens after the release',
    from: { ...tap, phase: 'requesting' },
    event: { is: 'opened' },
    to: { ...tap, phase: 'recording' },
  },
  {
    when: 'a press is short',
    from: { ...undecided, phase: 'recording' },
    event: { is: 'released' },
    to: { ...tap, phase: 'recording' },
  },
  {
    when: 'a press is long',
    from: { ...undecided, phase: 'recording' },
    event: { is: 'held' },
    to: { ...pushToTalk, phase: 'recording' },
  },
  {
    when: 'a long press ends',
    from: { ...pushToTalk, phase: 'recording' },
    event: { is: 'released' },
    to: { targetId: 'a', mode: 'hud', phase: 'transcribing' },
  },
  {
    when: 'a long press ends before the microphone is open',
    from: { ...pushToTalk, phase: 'requesting' },
    event: { is: 'released' },
    to: { ...tap, phase: 'requesting' },
  },
  {
    when: 'the second tap ends a recording',
    from: { ...tap, phase: 'recording' },
    event: press('a'),
    to: { ...tap, phase: 'transcribing' },
  },
  {
    when: 'a recording is sent',
    from: { ...tap, phase: 'recording' },
    event: { is: 'stopped', submits: true },
    to: { ...tap, phase: 'transcribing', submits: true },
  },
  {
    when: 'the model was deleted meanwhile',
    from: { ...tap, phase: 'transcribing', submits: true },
    event: { is: 'refused', reason: 'model-missing' },
    to: { targetId: 'a', phase: 'setup' },
  },
  {
    when: 'the set-up dialog starts a recording',
    from: { targetId: 'a', phase: 'setup' },
    event: { is: 'toggled', targetId: 'a' },
    to: { ...tap, phase: 'requesting' },
  },
  {
    when: 'transcribing failed',
    from: { ...tap, phase: 'transcribing', submits: true },
    event: { is: 'refused', reason: 'failed' },
    to: { ...failed, submits: true },
  },
  {
    when: 'the same recording is tried again',
    from: { ...failed, submits: true },
    event: { is: 'retried' },
    to: { ...tap, phase: 'transcribing', submits: true },
  },
  {
    when: 'there is no recording to try again',
    from: { ...tap, phase: 'error', error: 'no-speech' },
    event: { is: 'retried' },
    to: { ...tap, phase: 'requesting' },
  },
])('goes on when $when', ({ from, event, to }) => {
  expect(nextSession({ ...IDLE, ...from }, event)).toEqual({ ...IDLE, ...to })
})

// These rows have no expected state, since the session must come back untouched.
it.each<{ when: string; from: Session; event: VoiceEvent }>([
  { when: 'another composer records', from: { ...tap, phase: 'recording' }, event: press('b') },
  {
    when: 'another composer is set up',
    from: { targetId: 'a', phase: 'setup' },
    event: { is: 'toggled', targetId: 'b' },
  },
  { when: 'text is on its way', from: { ...tap, phase: 'transcribing' }, event: press('a') },
  { when: 'the first press still lasts', from: { ...pushToTalk, phase: 'recording' }, event: press('a') },
  { when: 'a tap was released before', from: { ...tap, phase: 'recording' }, event: { is: 'held' } },
  { when: 'the recording has ended', from: { ...tap, phase: 'transcribing' }, event: { is: 'stopped', submits: true } },
  { when: 'the press was cancelled', from: {}, event: { is: 'released' } },
])('ignores "$event.is" when $when', ({ from, event }) => {
  // Held in a variable because toBe needs the very object that was passed in; an equal copy would
  // fail.
  const session = { ...IDLE, ...from }
  expect(nextSession(session, event)).toBe(session)
})
