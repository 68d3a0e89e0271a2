/*
 * Covers the way of a proposal from the assistant's message into the form. The tables feed
 * messages to the block parser and payloads to the merge, and the last two tests encode a request
 * together with the form and compare a later proposal with that snapshot. The parser and merge
 * cases share the small `fox` payload and the `form` fixture, which no test modifies.
 */
import { expect, it } from 'vitest'
import { decodeBuilderInput, encodeBuilderInput, proposedChanges } from './builder-input.ts'
import { escapeJsonStringControlCharacters, parseBuilderDraft, stripBuilderDraft } from './draft-block.ts'
import { mergeBuilderDraft, type BuilderDraft } from './merge-draft.ts'

const fox = { name: 'Fox' }

// The columns are the case, the message, whether the response is complete, and the expected
// payload. An empty block gives null because its content is falsy and the closing tag rules out
// the path for unclosed blocks. Two opening tags split the message into three parts, which is also
// refused.
it.each<[string, string, boolean, object | null]>([
  ['a whole block', 'Look:\n<agent_draft>{"name":"Fox"}</agent_draft> ok?', false, fox],
  ['the first of two blocks', '<agent_draft>{"name":"Fox"}</agent_draft><agent_draft>{}</agent_draft>', true, fox],
  [
    'a broken line in a text',
    '<agent_draft>{"name":"Fox\n\t\\"Red\\""}</agent_draft>',
    false,
    { name: 'Fox\n\t"Red"' },
  ],
  ['a list', '<agent_draft>[1]</agent_draft>', true, null],
  ['nothing in the block', '<agent_draft></agent_draft>', true, null],
  ['an unclosed block that may go on', '<agent_draft>{"name":"Fox"}', false, null],
  ['an unclosed block at the end', '<agent_draft>{"name":"Fox"}', true, fox],
  ['two unclosed blocks', '<agent_draft><agent_draft>{"name":"Fox"}', true, null],
  ['words after an unclosed block', '<agent_draft>{"name":"Fox"} there', true, null],
  ['a closing tag alone', '{"name":"Fox"}</agent_draft>', true, null],
])('reads %s', (_what, message, completed, payload) =>
  expect(parseBuilderDraft(message, { completed })).toEqual(payload),
)

// The backslash before a quote and the line breaks of the indentation are the risky parts: the
// first must not end the text early, and the second lie outside of texts, where they have to stay
// raw.
it('leaves sound JSON as it is', () => {
  const json = JSON.stringify({ a: 'x\\"\n', b: ['\t'] }, null, 2)
  expect(escapeJsonStringControlCharacters(json)).toBe(json)
})

// The third message needs a match that ends at the nearest closing tag. A longer match would
// swallow the "or" between the two blocks.
it.each([
  ['Here it is.\n<agent_draft>{}</agent_draft>\nFine?', 'Here it is.\n\nFine?'],
  ['Here it is.\n<agent_draft>{"na', 'Here it is.'],
  ['One <agent_draft>{}</agent_draft>or <agent_draft>{}</agent_draft>two?', 'One or two?'],
])('shows %j as %j', (message, text) => expect(stripBuilderDraft(message)).toBe(text))

/**
 * `teamIds` is no field of `BuilderDraft`. It stands for the additional fields of a larger draft,
 * which the merge has to carry along.
 */
const form: BuilderDraft & { teamIds: Set<string> } = {
  name: 'Owl',
  description: 'Sees at night',
  instructions: 'Watch',
  conversationStarters: [{ label: 'Hi', prompt: 'Hello' }],
  model: 'small',
  thinkingLevel: 'high',
  serviceTier: 'fast',
  skillIds: new Set(['s1']),
  permissionScope: 'members',
  memberIds: new Set(['ann']),
  teamIds: new Set(['t']),
}
/**
 * By default two skills, two members and two models are on offer, one of each being the form's
 * current choice. Null for `models` is passed on as null instead of becoming an empty set.
 */
const merge = (payload: object, models: string[] | null = ['small', 'big']) =>
  mergeBuilderDraft(form, payload, new Set(['s1', 's2']), new Set(['ann', 'bob']), models && new Set(models))

const starter = (label: string, prompt = 'Go') => ({ label, prompt })
// Expected values are partial, so a row names just the fields that matter to it. In the last row
// the fourth starter is valid but missing from the result, because the list is cut to the
// permitted count before unusable entries are dropped. The label loses its leading space and keeps
// 80 foxes, counted as characters although each takes two UTF-16 units.
it.each<[string, object, Partial<BuilderDraft>]>([
  ['nothing', {}, form],
  ['values of another kind', { name: 1, skill_ids: 's2', permission_scope: 'all', model: null }, form],
  ['an empty text', { description: '' }, { description: '', name: 'Owl' }],
  [
    'ids that nobody offers',
    { skill_ids: ['s2', 'x', 3], member_ids: ['x'] },
    { skillIds: new Set(['s2']), memberIds: new Set() },
  ],
  [
    'another scope',
    { permission_scope: 'workspace', member_ids: ['bob'] },
    { permissionScope: 'workspace', memberIds: new Set() },
  ],
  ['the same model', { model: 'small' }, { model: 'small', thinkingLevel: 'high' }],
  ['another model', { model: 'big' }, { model: 'big', thinkingLevel: '', serviceTier: '' }],
  ["the runtime's own model", { model: '' }, { model: '', thinkingLevel: '' }],
  ['an unknown model', { model: 'huge' }, { model: 'small', thinkingLevel: 'high' }],
  [
    'many starters',
    { conversation_starters: [starter(` ${'🦊'.repeat(100)}`), starter('b', ' '), null, starter('d')] },
    { conversationStarters: [starter('🦊'.repeat(80))] },
  ],
])('takes over %s', (_what, payload, expected) => expect(merge(payload)).toMatchObject(expected))

// Even the empty model, which is otherwise accepted, is refused while the list is unknown or
// empty.
it.each([null, []])('changes no model while %j are offered', (models) =>
  expect(merge({ model: '' }, models).model).toBe('small'),
)

it('a request travels with the form and comes back alone', () => {
  const input = encodeBuilderInput('Add a\n"skill"', form, [], [{ user_id: 'ann', name: 'Ann' }], null, null)
  expect(decodeBuilderInput(input)).toBe('Add a\n"skill"')
  expect(decodeBuilderInput('Just words')).toBe('Just words')
  // The JSON must start at the first brace and run to the end of the input, or this parse fails.
  expect(JSON.parse(input.slice(input.indexOf('{')))).toMatchObject({
    current_draft: { skill_ids: ['s1'], permission_scope: 'members' },
    selected_runtime: null,
    available_runtime_models: null,
    available_workspace_members: [{ id: 'ann', name: 'Ann' }],
  })
})

it('a proposal changes neither fields that it repeats nor those that the person has changed meanwhile', () => {
  const input = encodeBuilderInput('Rename it', form, [], [], null, null)
  const proposal = { name: 'Fox', description: 'Sees at night', skill_ids: ['s1'] }
  expect(proposedChanges(proposal, input, form)).toEqual(fox)
  // The name was 'Owl' when the request was sent and is 'Wren' now, so the proposed 'Fox' is
  // dropped. The instructions are still 'Watch', so 'Sleep' gets through.
  expect(proposedChanges({ ...proposal, instructions: 'Sleep' }, input, { ...form, name: 'Wren' })).toEqual({
    instructions: 'Sleep',
  })
  // Without a snapshot in the message there is nothing to compare with, and the proposal comes
  // back whole.
  expect(proposedChanges(proposal, 'Just words', form)).toEqual(proposal)
})
