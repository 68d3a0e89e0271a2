/*
 * Holds a fixed list of sky-themed workspace names in eight languages and picks one at random for
 * a new workspace. The name comes from the entry's column for the given locale, while the address
 * joins the entry's language-independent base to a random suffix.
 */
import type { Locale } from '@quorvel/core/i18n/languages.ts'

interface CelestialName {
  /** The address is the same in every language. */
  slugBase: string
  names: Record<Locale, string>
}

const named = (
  slugBase: string,
  en: string,
  hans: string,
  hant: string,
  ko: string,
  ja: string,
  ru: string,
  fr: string,
  es: string,
): CelestialName => ({ slugBase, names: { en, 'zh-Hans': hans, 'zh-Hant': hant, ko, ja, ru, fr, es } })

/**
 * The position in a `named` call decides the language: after the base come en, zh-Hans, zh-Hant,
 * ko, ja, ru, fr and es. Swapped texts would still compile, since all are strings.
 */
export const CELESTIAL_WORKSPACE_NAMES: readonly CelestialName[] = [
  named(
    'andromeda',
    'Andromeda',
    '仙女座',
    '仙女座',
    '안드로메다',
    'アンドロメダ',
    'Андромеда',
    'Andromède',
    'Andrómeda',
  ),
  named('aurora', 'Aurora', '极光', '極光', '오로라', 'オーロラ', 'Аврора', 'Aurore', 'Aurora'),
  named('callisto', 'Callisto', '木卫四', '木衛四', '칼리스토', 'カリスト', 'Каллисто', 'Callisto', 'Calisto'),
  named(
    'cassiopeia',
    'Cassiopeia',
    '仙后座',
    '仙后座',
    '카시오페이아',
    'カシオペヤ',
    'Кассиопея',
    'Cassiopée',
    'Casiopea',
  ),
  named('cygnus', 'Cygnus', '天鹅座', '天鵝座', '백조자리', 'はくちょう座', 'Лебедь', 'Cygne', 'Cisne'),
  named('europa', 'Europa', '木卫二', '木衛二', '유로파', 'エウロパ', 'Европа', 'Europe', 'Europa'),
  named('lyra', 'Lyra', '天琴座', '天琴座', '거문고자리', 'こと座', 'Лира', 'Lyre', 'Lira'),
  named('nova', 'Nova', '新星', '新星', '신성', '新星', 'Новая звезда', 'Nova', 'Nova'),
  named('orion', 'Orion', '猎户座', '獵戶座', '오리온', 'オリオン', 'Орион', 'Orion', 'Orión'),
  named('pegasus', 'Pegasus', '飞马座', '飛馬座', '페가수스', 'ペガスス', 'Пегас', 'Pégase', 'Pegaso'),
  named('polaris', 'Polaris', '北极星', '北極星', '북극성', '北極星', 'Полярная звезда', 'Polaris', 'Polar'),
  named('sirius', 'Sirius', '天狼星', '天狼星', '시리우스', 'シリウス', 'Сириус', 'Sirius', 'Sirio'),
  named('titan', 'Titan', '土卫六', '土衛六', '타이탄', 'タイタン', 'Титан', 'Titan', 'Titán'),
  named('vega', 'Vega', '织女星', '織女星', '베가', 'ベガ', 'Вега', 'Véga', 'Vega'),
]

/**
 * Only characters that `WORKSPACE_SLUG_REGEX` allows, so base, hyphen and suffix form a valid
 * address.
 */
export const WORKSPACE_SLUG_SUFFIX_ALPHABET = 'abcdefghijklmnopqrstuvwxyz0123456789'
export const WORKSPACE_SLUG_SUFFIX_LENGTH = 5

/** A random localized name, and an address with a random suffix that is unlikely to be taken. */
export function randomCelestialWorkspaceIdentity(locale: Locale, random = Math.random): { name: string; slug: string } {
  // `random` must stay below 1, or the index would pass the end of the list. With a constant 0.5,
  // the 14 entries give index 7 and the 36 characters index 18, so the address is `nova-sssss`.
  const { slugBase, names } = CELESTIAL_WORKSPACE_NAMES[Math.floor(random() * CELESTIAL_WORKSPACE_NAMES.length)]!
  const suffix = Array.from(
    { length: WORKSPACE_SLUG_SUFFIX_LENGTH },
    () => WORKSPACE_SLUG_SUFFIX_ALPHABET[Math.floor(random() * WORKSPACE_SLUG_SUFFIX_ALPHABET.length)],
  ).join('')
  return { name: names[locale], slug: `${slugBase}-${suffix}` }
}
