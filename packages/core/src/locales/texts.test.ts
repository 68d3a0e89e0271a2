/*
 * Compares the translation files of each supported language with the English ones. `readTexts`
 * flattens the files of a language into a map from dotted keys to texts, and English is read
 * first, because its keys, placeholders and plural bases are the model for the rest. Problems are
 * collected as messages and compared with an empty list at the end, so one run shows all of them.
 * A second test checks that the features agree on the name of each issue field.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { expect, it } from 'vitest'
import { parseDocument } from 'yaml'
import { SUPPORTED_LOCALES } from '../i18n/languages.ts'

/** The package for project folders has its own translations. */
const homes = ['./', '../../../ee/src/project-folders/locales/'].map((home) =>
  fileURLToPath(new URL(home, import.meta.url)),
)

/** The plural forms of a language, according to `Intl`. */
const pluralForms = (locale: string) => new Intl.PluralRules(locale).resolvedOptions().pluralCategories.toSorted()
/**
 * A match alone doesn't prove a plural form, because ordinary keys can end like this too.
 * `counted` decides.
 */
const formEnding = /_(zero|one|two|few|many|other)$/

/** Parts that must be the same in each translation: placeholders, and tags for links and emphasis. */
const fixedParts = (text: string) =>
  [...text.matchAll(/\{\{-?\s*([^,}\s]+)[^}]*\}\}|<\/?\w+\s*\/?>/g)].map(([whole, value]) => value ?? whole).toSorted()

/**
 * A text and the file that holds it, so that messages can name the file.
 */
interface Text {
  text: string
  file: string
}

/** Reads all texts of a language by namespace and key, and reports errors in the files. */
function readTexts(locale: string) {
  const texts = new Map<string, Text>()
  const faults: string[] = []
  // Flattens objects and lists into keys: `{ a: { b: ['x'] } }` in the namespace `common` gives
  // `common.a.b.0`. The first text of a key is kept, and a repeated one is reported.
  const add = (value: unknown, key: string, file: string): void => {
    if (typeof value === 'object' && value !== null) {
      for (const [name, inner] of Object.entries(value)) add(inner, `${key}.${name}`, file)
      return
    }
    const held = texts.get(key)
    if (typeof value !== 'string') faults.push(`${file}: ${key} is no text`)
    else if (held) faults.push(`${file}: ${key} stands in ${held.file} too`)
    else texts.set(key, { text: value, file })
  }
  const files = homes.flatMap((home) =>
    readdirSync(home + locale, { recursive: true, encoding: 'utf8' }).map((name) => ({ home, name })),
  )
  for (const { home, name } of files) {
    // The listing also contains the namespace folders themselves. They have no second segment and
    // are skipped.
    const [namespace = '', feature, ...deeper] = name.split(/[/\\]/)
    if (feature === undefined) continue
    const file = `${locale}/${namespace}/${feature}`
    const content = readFileSync(home + file, 'utf8')
    if (deeper.length > 0 || !feature.endsWith('.json'))
      faults.push(`${file}: the loader looks for <namespace>/<feature>.json only`)
    // `JSON.parse` silently ignores all but the last of several equal keys.
    for (const error of parseDocument(content).errors) faults.push(`${file}: ${error.message.split('\n', 1)[0]}`)
    add(JSON.parse(content), namespace, file)
  }
  return { texts, faults }
}

const english = readTexts('en')

/** The keys of texts with plural forms, without the form's suffix. `select_one` alone is an ordinary key. */
const counted = new Set(
  [...english.texts].flatMap(([key, { text }]) => {
    // `minutes_ago_other` has the base `minutes_ago`. It counts as plural if its text shows
    // `{{count`, or if English has both `_one` and `_other` for the base.
    const base = key.replace(formEnding, '')
    const isCounted =
      text.includes('{{count') || (english.texts.has(`${base}_one`) && english.texts.has(`${base}_other`))
    return base !== key && isCounted ? [base] : []
  }),
)
/**
 * Returns the base of a plural form, or undefined for an ordinary key.
 */
const countedKey = (key: string) => {
  const base = key.replace(formEnding, '')
  return base !== key && counted.has(base) ? base : undefined
}

it.each(SUPPORTED_LOCALES)('has every text in %s, once, with its values and forms', (locale) => {
  const { texts, faults } = locale === 'en' ? english : readTexts(locale)
  // Puts the locale in place of `en` in the path of the English file, which names the place where
  // a missing text belongs.
  const fileFor = (key: string) => `${locale}${english.texts.get(key)?.file.slice('en'.length)}`
  const forms = new Map<string, string[]>()

  for (const [key, { text, file }] of texts) {
    const base = countedKey(key)
    // `_zero` is an optional extra, so it is left out of the comparison with the forms from
    // `Intl`.
    if (base && !key.endsWith('_zero')) forms.set(base, [...(forms.get(base) ?? []), key.slice(base.length + 1)])
    // Each plural form is compared with the English `_other`, because other languages have forms
    // that English lacks, such as `_few` in Russian.
    const model = english.texts.get(base ? `${base}_other` : key)
    if (!model) {
      faults.push(`${file}: ${key} is not in English`)
      continue
    }
    const [wanted, found] = [fixedParts(model.text), fixedParts(text)]
    // A text for zero may leave out the number, as in "No issues", or keep it. Both lists are
    // accepted.
    const omitted = key.endsWith('_zero') ? wanted.filter((part) => part !== 'count') : wanted
    if (![wanted.toString(), omitted.toString()].includes(found.toString()))
      faults.push(`${file}: ${key} must hold {${wanted.join(', ')}} and holds {${found.join(', ')}}`)
  }
  for (const key of english.texts.keys())
    if (!countedKey(key) && !texts.has(key)) faults.push(`${fileFor(key)}: ${key} is missing`)
  for (const base of counted) {
    // English needs `one` and `other`, Japanese only `other`. Both lists are sorted, so their
    // order in the files doesn't matter.
    const [wanted, found] = [pluralForms(locale), forms.get(base)?.toSorted() ?? []]
    if (found.toString() !== wanted.toString())
      faults.push(
        `${fileFor(`${base}_other`)}: ${base} needs the forms ${wanted.join(', ')} and has ${found.join(', ') || 'none'}`,
      )
  }
  expect(faults).toEqual([])
})

/** The features that name a field of an issue in a text of their own. */
const fieldNames = (field: string) => [
  `issues.detail.prop_${field}`,
  `issues.table.columns.${field}`,
  `issues.display.sort_${field}`,
  `issues.filters.section_${field}`,
  `issues.batch.${field}`,
  `issues.actions.${field}`,
  `issues.pickers.${field}.trigger_label`,
  `projects.detail.prop_${field}`,
  `search.pages.${field}`,
]

it.each(SUPPORTED_LOCALES)('gives each field of an issue one name in %s', (locale) => {
  const { texts } = readTexts(locale)
  for (const field of ['status', 'priority', 'assignee', 'labels', 'project', 'stage', 'start_date', 'due_date']) {
    // Keys that don't exist are dropped, but at least one must remain, because an empty set fails
    // the check too.
    const names = fieldNames(field).flatMap((key) => texts.get(key)?.text ?? [])
    expect(new Set(names), field).toHaveLength(1)
  }
})
