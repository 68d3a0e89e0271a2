import applicationTexts from '@quorvel/core/locales/en.ts'
import { expect, it } from 'vitest'
import { searchSettings, type SettingsSearchEntry } from './search-settings.ts'
import { PAGE_DESCRIPTIONS, searchableSettings } from './settings-search-table.ts'

const entries: SettingsSearchEntry[] = [
  { tab: 'tokens', title: 'Access tokens', description: 'Sign programs in' },
  { tab: 'issue', title: 'Opening' },
  { tab: 'preferences', anchor: 'opening', title: 'A click opens', description: 'With Shift it opens the other one' },
  { tab: 'preferences', anchor: 'opening', title: 'Opening issues', description: 'Page · Side peek' },
  { tab: 'profile', anchor: 'name', title: 'Name', description: 'What others call you when they want your opinion' },
]
const found = (query: string) => searchSettings(entries, query).map(({ title, snippet }) => [title, snippet])

it.each([
  ['  ', []],
  ['TOKENS', [['Access tokens', 'Sign programs in']]],
  // Title matches come first, and each place is listed only once.
  [
    'ope',
    [
      ['Opening', undefined],
      ['A click opens', 'With Shift it opens the other one'],
    ],
  ],
  ['side peek', [['Opening issues', 'Page · Side peek']]],
  ['opinion', [['Name', '…when they want your opinion']]],
])('finds for %j', (query, results) => expect(found(query)).toEqual(results))

it('finds every text of its table', () => {
  const keys = searchableSettings(true, true).flatMap(({ title, description = [] }) => [title, description].flat())
  for (const key of [...Object.values(PAGE_DESCRIPTIONS), ...keys])
    expect(applicationTexts).toHaveProperty(`settings.${key}`)
})
