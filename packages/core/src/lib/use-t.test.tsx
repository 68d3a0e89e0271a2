import type { i18n as I18n } from 'i18next'
import { setI18n } from 'react-i18next'
import { expect, it, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { createI18n } from '../i18n/create-i18n.ts'
import { I18nProvider } from '../i18n/i18n-provider.tsx'
import { loadTexts } from '../locales/load-texts.ts'
import { useTimeAgo } from './use-time-ago.ts'
import { memoizeSelectorCalls, selectorPath, useLocale, useT } from './use-t.ts'

const resources = { ...(await loadTexts('en')), ...(await loadTexts('ru')) }

it('shares one lookup among components until the language changes', async () => {
  let locale = 'en'
  const useBoth = () => ({ first: useT('common'), second: useT('common'), spoken: useLocale() })
  const { result, rerender } = await renderHook(useBoth, {
    wrapper: ({ children }) => (
      <I18nProvider locale={locale} resources={resources}>
        {children}
      </I18nProvider>
    ),
  })
  const { first, second } = result.current
  expect([second.t, second.i18n]).toEqual([first.t, first.i18n])
  expect(first.t(($) => $.time.just_now)).toBe('just now')

  locale = 'ru'
  await rerender()
  const next = result.current
  expect(next.spoken).toBe('ru')
  expect(next.first.t).not.toBe(first.t)
  expect(next.first.t).toBe(next.second.t)
  expect(next.first.t(($) => $.time.just_now)).toBe('только что')
})

it('remembers plain lookups only', () => {
  const { t } = createI18n('en', { en: { translation: { a: { b: 'text', c_other: '{{count}} texts' } } } })
  const ask = vi.fn<typeof t>(t)
  const lookup = memoizeSelectorCalls(ask)
  for (let time = 0; time < 2; time += 1) {
    expect(lookup(($) => $.a.b)).toBe('text')
    expect(lookup(($) => $.a.c, { count: 2 })).toBe('2 texts')
  }
  expect(ask).toHaveBeenCalledTimes(3)
  expect(selectorPath(($) => [$.a, $.b])).toBeUndefined()
  expect(selectorPath(($) => $)).toBeUndefined()
})

it('answers neutrally without texts', async () => {
  // The other tests have registered some.
  setI18n(undefined as unknown as I18n)
  const { result } = await renderHook(() => useT('common'))
  const { t, ready } = result.current
  expect([t(($) => $.time), t('key'), t('key', { defaultValue: 'default' }), t(['key', 'last']), ready]).toEqual([
    '',
    'key',
    'default',
    'last',
    false,
  ])
})

it.each([
  { seconds: -60, says: 'just now' },
  { seconds: 59, says: 'just now' },
  { seconds: 60 * 60 - 1, says: '59 minutes ago' },
  { seconds: 60 * 60, says: '1 hour ago' },
  { seconds: 24 * 60 * 60, says: '1 day ago' },
])('says “$says” after $seconds seconds', async ({ seconds, says }) => {
  const { result } = await renderHook(() => useTimeAgo(), {
    wrapper: ({ children }) => (
      <I18nProvider locale="en" resources={resources}>
        {children}
      </I18nProvider>
    ),
  })
  vi.useFakeTimers({ toFake: ['Date'] })
  try {
    expect(result.current(new Date(Date.now() - seconds * 1000).toISOString())).toBe(says)
  } finally {
    vi.useRealTimers()
  }
  expect(result.current('no date')).toBe('')
})
