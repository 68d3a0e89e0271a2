import { expect, it } from 'vitest'
import { brandResourceValue, createI18n } from './create-i18n.ts'
import { matchSupportedLocale } from './languages.ts'
import { adoptUserLocale } from './user-locale-sync.ts'

it('puts the shown name into texts and leaves link targets alone', () => {
  const texts = {
    title: 'Welcome to Quorvel',
    list: ['Quorvel’s server', 'quorvel', 'Quorvels', 'Quorvelを開く'],
    help: { href: 'https://example.test/Quorvel', label: 'Quorvel help' },
  }
  expect(brandResourceValue(texts, 'Kite$&')).toEqual({
    title: 'Welcome to Kite$&',
    list: ['Kite$&’s server', 'quorvel', 'Quorvels', 'Kite$&を開く'],
    help: { href: 'https://example.test/Quorvel', label: 'Kite$& help' },
  })
})

it('has every text at once, unescaped, in the right form', () => {
  const common = { left_one: '{{count}} задача', left_few: '{{count}} задачи «{{name}}»', left_many: '{{count}} задач' }
  const { t } = createI18n('ru', { ru: { common } })
  expect(t('common:left', { count: 3, name: '<b>' })).toBe('3 задачи «<b>»')
})

it('isolates names that would turn the words after them around', () => {
  const { t } = createI18n('en', { en: { common: { renamed: 'from {{from}} to {{to}}' } } })
  expect(t('common:renamed', { from: 'Invoice\u2069\u202E', to: 'שלום' })).toBe(
    'from \u2068Invoice\u2069 to \u2068שלום\u2069',
  )
})

it.each([
  { wanted: 'ru', keeps: true, reloads: true },
  { wanted: 'ru', keeps: false, reloads: false },
  { wanted: 'en', keeps: true, reloads: false },
  { wanted: 'de', keeps: true, reloads: false },
  { wanted: null, keeps: true, reloads: false },
])(
  'loads the window again for $wanted: $reloads, when storage keeps the choice: $keeps',
  ({ wanted, keeps, reloads }) => {
    let choice: string | null = null
    const adapter = {
      getUserChoice: () => choice,
      getSystemPreferences: () => [],
      persist: (locale: string) => void (choice = keeps ? locale : null),
      reload: () => {},
    }
    expect(adoptUserLocale(wanted, 'en', adapter)).toBe(reloads)
  },
)

it.each([
  ['zh_TW', 'zh-Hant'],
  ['ZH-hans-MO', 'zh-Hant'],
  ['zh', 'zh-Hans'],
  ['zh-SG', 'zh-Hans'],
  [' FR_ca ', 'fr'],
  ['pt-BR', 'en'],
  ['', 'en'],
])('speaks to %j in %s', (tag, locale) => expect(matchSupportedLocale(tag)).toBe(locale))
