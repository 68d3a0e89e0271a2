/*
 * Checks how stored actor references are parsed: the first colon ends the kind, and an unknown
 * kind, an empty id or a non-string gives null.
 */
import { expect, it } from 'vitest'
import { parseActorRef } from './actor.ts'

it.each([
  ['member:u1', { kind: 'member', id: 'u1' }],
  ['agent:a:b:c', { kind: 'agent', id: 'a:b:c' }],
  ['member:', null],
  [':u1', null],
  ['member', null],
  ['agents', null],
  ['system:u1', null],
  [7, null],
])('reads the property value %j as %j', (value, expected) => {
  expect(parseActorRef(value)).toEqual(expected)
})
