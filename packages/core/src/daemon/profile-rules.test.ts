import { expect, it } from 'vitest'
import {
  healthPortForProfile,
  isProfileName,
  parseDaemonPid,
  parseDaemonPortRecord,
  profileNameFor,
} from './profile-rules.ts'

it('gives each server a profile of its own, however its address is spelled', () => {
  const name = profileNameFor('https://Work.example.com/quorvel/', '/home/mira')
  expect(name).toMatch(/^work\.example\.com-quorvel-/)
  expect(profileNameFor('https://work.example.com/quorvel', '/home/mira')).toBe(name)
  expect(profileNameFor('https://work.example.com/quorvel', '/home/tomas')).not.toBe(name)
  const others = ['http://work.example.com/quorvel', 'https://work.example.com', 'https://work.example.com-quorvel']
  expect(new Set([name, ...others.map((address) => profileNameFor(address, '/home/mira'))]).size).toBe(4)
  expect([name, profileNameFor('http://[::1]:8080', '/home/mira')].every(isProfileName)).toBe(true)
  expect(['', '..', '../other', 'a/b', '.hidden', 'a\\b'].some(isProfileName)).toBe(false)
  expect(healthPortForProfile(name)).toBe(healthPortForProfile(name))
})

it.each([
  ['{"port":41000,"pid":7}', { port: 41_000, pid: 7 }],
  ['{"port":0,"pid":7}', undefined],
  ['{"port":65536,"pid":7}', undefined],
  ['{"port":"41000","pid":7}', undefined],
  ['{"port":41000,"pid":0}', undefined],
  ['[]', undefined],
  ['null', undefined],
  ['{"port":41', undefined],
])('reads the port record %s', (text, record) => {
  expect(parseDaemonPortRecord(text)).toEqual(record)
})

it('reads a process id, and nothing that only begins like one', () => {
  expect(['71\n', ' 71 ', '0', '', '71x', '-1', '7.1'].map(parseDaemonPid)).toEqual([
    71,
    71,
    ...Array<undefined>(5).fill(undefined),
  ])
})
