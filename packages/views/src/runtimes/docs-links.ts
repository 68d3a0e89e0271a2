import { isTraditionalChinese } from '@quorvel/core/i18n/languages.ts'
import { featureDocsHref } from '../layout/feature-intro/feature-docs.ts'

// Paths on the server's web site. Pass them to `getShareableUrl` to get a full URL.

export const daemonRuntimesDocsHref = (language: string): string => featureDocsHref('daemon-runtimes', language)

/** Anchors are generated from the translated headings. */
const ANCHORS = [
  ['zh', '自定义运行时配置'],
  ['ja', 'カスタムランタイムプロファイル'],
  ['ko', '사용자-지정-런타임-프로필'],
  ['fr', 'profils-de-runtime-personnalisés'],
] as const

/** Documentation section on custom runtime profiles. */
export function customRuntimeDocsHref(language = 'en'): string {
  const [, heading = 'custom-runtime-profiles'] = ANCHORS.find(([start]) => language.startsWith(start)) ?? []
  const anchor = isTraditionalChinese(language) ? '自定義執行時配置' : heading
  return `${daemonRuntimesDocsHref(language)}#${encodeURIComponent(anchor)}`
}
