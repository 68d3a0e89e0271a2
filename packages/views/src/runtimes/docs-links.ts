import { isTraditionalChinese } from '@quorvel/core/i18n/languages.ts'
import { docsLocalePrefix } from '../frame/account-menu/outside-links.ts'

// Paths on the server's web site: `getShareableUrl` makes them whole addresses.

export const daemonRuntimesDocsHref = (language: string): string => `/docs${docsLocalePrefix(language)}/daemon-runtimes`

/** The documentation makes its anchors out of the translated headings. */
const ANCHORS = [
  ['zh', '自定义运行时配置'],
  ['ja', 'カスタムランタイムプロファイル'],
  ['ko', '사용자-지정-런타임-프로필'],
  ['fr', 'profils-de-runtime-personnalisés'],
] as const

/** The section on runtimes with a command of one's own. */
export function customRuntimeDocsHref(language = 'en'): string {
  const [, heading = 'custom-runtime-profiles'] = ANCHORS.find(([start]) => language.startsWith(start)) ?? []
  const anchor = isTraditionalChinese(language) ? '自定義執行時配置' : heading
  return `${daemonRuntimesDocsHref(language)}#${encodeURIComponent(anchor)}`
}
