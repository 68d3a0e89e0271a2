/*
 * Checks the path and the translated anchor of the custom runtime documentation for several
 * languages, and for none given.
 */
import { expect, it } from 'vitest'
import { customRuntimeDocsHref } from './docs-links.ts'

it.each([
  ['en', '/docs/daemon-runtimes#custom-runtime-profiles'],
  [undefined, '/docs/daemon-runtimes#custom-runtime-profiles'],
  ['ru', '/docs/ru/daemon-runtimes#custom-runtime-profiles'],
  ['zh-Hans', '/docs/zh-Hans/daemon-runtimes#自定义运行时配置'],
  ['zh-Hant', '/docs/zh-Hant/daemon-runtimes#自定義執行時配置'],
  ['fr', '/docs/fr/daemon-runtimes#profils-de-runtime-personnalisés'],
])('explains custom runtimes in %s', (language, address) => {
  // `encodeURI` keeps the slashes and the `#` but escapes the non-ASCII letters.
  expect(customRuntimeDocsHref(language)).toBe(encodeURI(address))
})
