/*
 * Checks how stored voice settings are repaired and how recognised speech is rewritten. The
 * functions get their input as arguments, so no test depends on the state of the settings store.
 * The two filler tables belong together: loosening a pattern to satisfy one can break the other.
 */
import { expect, it } from 'vitest'
import { applyVocabulary, removeSpokenFillers, voiceHotwords } from './transcript-text.ts'
import { DEFAULT_VOICE_SETTINGS, sanitizeVoiceSettings } from './voice-settings.ts'

it('reads stored settings field by field', () => {
  for (const nothing of [7, [], undefined]) expect(sanitizeVoiceSettings(nothing)).toEqual(DEFAULT_VOICE_SETTINGS)
  // The unknown activation and the empty id fall back to their defaults, and `extra` is dropped.
  // In the vocabulary, "foo" repeats "Foo" apart from case, and the long word is cut to 40
  // characters.
  const stored = {
    activation: 'push',
    language: 'ko',
    deviceId: '',
    removeFillers: false,
    vocabulary: ['  Foo ', 'foo', 7, '', 'x'.repeat(50)],
    extra: true,
  }
  expect(sanitizeVoiceSettings(stored)).toEqual({
    ...DEFAULT_VOICE_SETTINGS,
    language: 'ko',
    removeFillers: false,
    vocabulary: ['Foo', 'x'.repeat(40)],
  })
})

// A removed filler leaves a space only between neighbours that need one, as in "use API".
it.each([
  [',  so  we ship ', 'so we ship'],
  ['Um, we ship uh today', 'we ship today'],
  ['The umbrella, hmm', 'The umbrella,'],
  ['嗯我们呃今天发布', '我们今天发布'],
  ['use嗯API', 'use API'],
  ['Um.', ''],
  ['Hm… Uh. So we ship. Um. Then we rest.', 'So we ship. Then we rest.'],
  ['嗯。你好。呃……走吧。', '你好。走吧。'],
  ['We should, um, ship it, er, today', 'We should, ship it, today'],
  ['um hello dev ops', 'hello dev ops'],
  ['so um i think we need a new button', 'so i think we need a new button'],
])('takes the hesitation out of "%s"', (spoken, written) => expect(removeSpokenFillers(spoken)).toBe(written))

// The sentence ending in "with the team" has two English words out of seven, less than the
// required third, so "um" stays.
it.each([
  'Draw an ER diagram.',
  'She is in the ER now.',
  'Das Meeting ist um 10 Uhr.',
  'Er kommt um acht Uhr.',
  'Wer kommt? Er. Und Mira.',
  'Preciso de um relatório.',
  'Um, dois, três.',
  'Det er godt.',
  'Is er koffie?',
  'Filmen The Matrix er god',
  'Das Meeting ist um 10 Uhr with the team.',
  'To err is human.',
])('keeps the real words of "%s"', (spoken) => expect(removeSpokenFillers(spoken)).toBe(spoken))

// "DevOps" is split where a capital follows a small letter, so a space or hyphen may stand there.
// "42" and "世界" have no case to correct and are skipped.
it.each([
  [
    'we use dev ops and devops and DEV-OPS, not devopsy',
    ['DevOps'],
    'we use DevOps and DevOps and DevOps, not devopsy',
  ],
  ['i os and c++', ['iOS', 'C++'], 'iOS and C++'],
  ['send an E-Mail about ci/cd', ['e-mail', 'CI/CD'], 'send an e-mail about CI/CD'],
  ['42 世界', ['42', '世界'], '42 世界'],
])('writes the words in "%s" as the person does', (spoken, words, written) =>
  expect(applyVocabulary(spoken, words)).toBe(written),
)

it('listens for the own words before those of the workspace', () => {
  expect(voiceHotwords(['API', 'api'], ['Api', 'Alice'])).toEqual(['API', 'Alice'])
})
