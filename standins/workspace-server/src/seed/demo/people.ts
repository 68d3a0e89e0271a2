/*
 * Defines the fixed cast of the demo data: people, the agents that work beside them, the machines
 * those agents run on, and squads that mix both. The records refer to each other by key: an agent
 * names its machine in runtime, and a squad names its leader and members. The key types at the end
 * are derived from the records, so other demo files can name an actor and have the name checked.
 * The references inside the records are plain literals that nothing here checks, so a renamed key
 * has to be followed by hand.
 */
import type { MemberRole } from '@quorvel/core/types/workspace.ts'

/** A drawn profile picture: four colours and the length of the hair. */
export interface Portrait {
  /**
   * The people below give all four colours as six-digit hex values. The type is only string, so a
   * mistyped colour still compiles.
   */
  ground: string
  hair: string
  skin: string
  clothes: string
  /**
   * A closed set, so a new length must be added here before a person can use it.
   */
  cut: 'long' | 'half' | 'short'
}

/**
 * Checks the shape of each entry through satisfies, which keeps the exact keys. A plain annotation
 * as a Record would turn PersonKey into string.
 */
interface Person extends Portrait {
  name: string
  role: MemberRole
  /**
   * A language tag such as ja or zh-Hans, left out for most people. Because satisfies keeps the
   * exact type of each entry, code that looks up a person by a variable key must widen the entry
   * to a type with this field before it reads it.
   */
  language?: string
}

/** The first person is the one who is signed in. */
export const people = {
  mira: {
    name: 'Mira Halvorsen',
    role: 'owner',
    ground: '#cbd8cf',
    hair: '#7a4a2c',
    skin: '#e9c3a6',
    clothes: '#3f6b5c',
    cut: 'long',
  },
  jonas: {
    name: 'Jonas Keller',
    role: 'owner',
    ground: '#cfd9e2',
    hair: '#b98a4e',
    skin: '#f0cdb4',
    clothes: '#2f3d4c',
    cut: 'short',
  },
  ana: {
    name: 'Ana Duarte',
    role: 'admin',
    ground: '#dcd0d6',
    hair: '#54301f',
    skin: '#d7a17c',
    clothes: '#c28a3c',
    cut: 'half',
  },
  tomas: {
    name: 'Tomás Aguirre',
    role: 'member',
    ground: '#d9d2c4',
    hair: '#2b211d',
    skin: '#c99674',
    clothes: '#46587a',
    cut: 'short',
  },
  yuki: {
    name: '棚部 由紀',
    role: 'member',
    language: 'ja',
    ground: '#d5d9e4',
    hair: '#1f1c22',
    skin: '#efcdb0',
    clothes: '#a65f53',
    cut: 'half',
  },
  priya: {
    name: 'Priya Raman',
    role: 'admin',
    ground: '#e4d3c6',
    hair: '#1d1613',
    skin: '#a8714c',
    clothes: '#7b5a8c',
    cut: 'long',
  },
  haneul: {
    name: '김하늘',
    role: 'member',
    language: 'ko',
    ground: '#d3dde0',
    hair: '#26211f',
    skin: '#eccaae',
    clothes: '#5b7f95',
    cut: 'short',
  },
  olga: {
    name: 'Ольга Белова',
    role: 'member',
    language: 'ru',
    ground: '#e0dccb',
    hair: '#c9a45f',
    skin: '#f2d2bb',
    clothes: '#8a3f4c',
    cut: 'long',
  },
  siyuan: {
    name: '陈思远',
    role: 'member',
    language: 'zh-Hans',
    ground: '#d2dcd0',
    hair: '#18171a',
    skin: '#e8c29c',
    clothes: '#46664a',
    cut: 'short',
  },
  elodie: {
    name: 'Élodie Marchand',
    role: 'member',
    language: 'fr',
    ground: '#dad3e3',
    hair: '#8c3b26',
    skin: '#efc8ad',
    clothes: '#31496b',
    cut: 'half',
  },
  samuel: {
    name: 'Samuel Okafor',
    role: 'member',
    ground: '#e3d6c2',
    hair: '#171210',
    skin: '#6f452c',
    clothes: '#c9733a',
    cut: 'short',
  },
  ingrid: {
    name: 'Ingrid Solberg',
    role: 'member',
    ground: '#cfdcdf',
    hair: '#a9a6a0',
    skin: '#f0cfba',
    clothes: '#50617a',
    cut: 'half',
  },
  lena: {
    name: 'Lena Vogt',
    role: 'guest',
    ground: '#e2d0cd',
    hair: '#3d2a20',
    skin: '#e6bd9c',
    clothes: '#6a7d4f',
    cut: 'long',
  },
  marco: {
    name: 'Marco Bellini',
    role: 'guest',
    ground: '#d8d6ce',
    hair: '#463428',
    skin: '#d9a983',
    clothes: '#38566b',
    cut: 'short',
  },
} satisfies Record<string, Person>

/**
 * Each runtime is a key of machines. Fern and Pico share one machine, and Otis is on the one that
 * is offline, so both a shared and an unreachable machine occur in the data.
 */
export const agents = {
  fern: {
    name: 'Fern',
    emoji: '🦊',
    description: 'Fixes bugs in the sync engine and writes the tests that catch them.',
    runtime: 'mac',
  },
  otis: {
    name: 'Otis',
    emoji: '🦉',
    description: 'Writes release notes, documentation and answers to customers.',
    runtime: 'shelf',
  },
  atlas: {
    name: 'Atlas',
    emoji: '🐙',
    description: 'Looks after the servers, the database and what they cost.',
    runtime: 'linux',
  },
  pico: { name: 'Pico', emoji: '🐝', description: 'Tries every change on real phones.', runtime: 'mac' },
} as const

/**
 * A key renamed here must also be changed in the runtime of the agents, because no type connects
 * the two.
 */
export const machines = {
  mac: { name: 'Mac mini in the office', status: 'online' },
  linux: { name: 'build-02', status: 'online' },
  shelf: { name: 'Ana’s old laptop', status: 'offline' },
} as const

/**
 * Both leaders are agents and are not repeated among their own members. Members can be agents or
 * people, and Pico belongs to both squads, so code must not assume one squad per actor.
 */
export const squads = {
  sync: {
    name: 'Sync crew',
    leader: 'fern',
    members: ['atlas', 'pico', 'tomas'],
    description: 'Everything between a phone without a signal and the server.',
  },
  release: {
    name: 'Release desk',
    leader: 'otis',
    members: ['pico', 'ana'],
    description: 'Gets a version from the last change to the stores.',
  },
} as const

/**
 * Follows the record above, so removing a person makes each issue that still names them by this
 * type a compile error.
 */
export type PersonKey = keyof typeof people
export type AgentKey = keyof typeof agents
export type SquadKey = keyof typeof squads
/**
 * One flat set of names for three records. A key must be unique across people, agents and squads,
 * because a bare key such as sync does not say which record it comes from.
 */
export type ActorKey = PersonKey | AgentKey | SquadKey
