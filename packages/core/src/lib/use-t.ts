import type { i18n as I18n, TFunction } from 'i18next'
import { use, useSyncExternalStore } from 'react'
import { getI18n, I18nContext } from 'react-i18next'

/**
 * Selects a text, such as `($) => $.dialog.title`. Loosely typed, because the texts are spread over many files.
 * `locales/used-texts.test.ts` finds selectors without a text.
 */
export type TextSelector = ($: any) => unknown

type TextKey = TextSelector | string | readonly (TextSelector | string)[]

export interface TextOptions {
  /** Selects the plural form. */
  count?: number
  defaultValue?: string
  [value: string]: unknown
}

/** Looks a text up. */
export interface Lookup {
  (key: TextKey, options?: TextOptions | string): string
}

export type UseTResult = [t: Lookup, i18n: I18n, ready: boolean] & { t: Lookup; i18n: I18n; ready: boolean }

const separator = '\u0001'

/** The key path of a simple selector, or `undefined` for one that does more than read a path. */
export function selectorPath(selector: TextSelector): string | undefined {
  const path: string[] = []
  const recorder: unknown = new Proxy(
    {},
    {
      get(_target, name) {
        if (typeof name === 'symbol') return undefined
        path.push(name)
        return recorder
      },
    },
  )
  try {
    return selector(recorder) === recorder && path.length > 0 ? path.join(separator) : undefined
  } catch {
    return undefined
  }
}

/** Caches simple lookups: a page looks up thousands of texts while it mounts. */
export function memoizeSelectorCalls(lookup: TFunction): Lookup {
  const known = new Map<string, string>()
  const ask = lookup as unknown as (...args: unknown[]) => string
  const remembering = (...args: unknown[]): string => {
    const [key] = args
    const path = args.length === 1 && typeof key === 'function' ? selectorPath(key as TextSelector) : undefined
    if (path === undefined) return ask(...args)
    let text = known.get(path)
    if (text === undefined) known.set(path, (text = ask(...args)))
    return text
  }
  // Rich-text components read the language, namespace and key prefix from these.
  return Object.assign(remembering, lookup) as Lookup
}

/** Lookups shared by all components of one i18n instance, until its language changes. */
interface LookupStore {
  revision: number
  view: I18n
  lookups: Map<string, UseTResult>
  subscribe: (listener: () => void) => () => void
}

const stores = new WeakMap<I18n, LookupStore>()

function storeFor(instance: I18n): LookupStore {
  const known = stores.get(instance)
  if (known) return known
  const listeners = new Set<() => void>()
  const store: LookupStore = {
    revision: 0,
    view: Object.create(instance) as I18n,
    lookups: new Map(),
    subscribe(listener) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
  }
  instance.on('languageChanged', () => {
    store.revision += 1
    store.view = Object.create(instance) as I18n
    store.lookups.clear()
    for (const listener of listeners) listener()
  })
  stores.set(instance, store)
  return store
}

const result = (t: Lookup, i18n: I18n, ready: boolean): UseTResult =>
  Object.assign([t, i18n, ready] as [Lookup, I18n, boolean], { t, i18n, ready })

const textOf = (key: unknown): string => (typeof key === 'string' ? key : '')

const notReady = result(
  (key, options) => {
    if (typeof options === 'string') return options
    if (typeof options?.defaultValue === 'string') return options.defaultValue
    return textOf(Array.isArray(key) ? key.at(-1) : key)
  },
  {} as I18n,
  false,
)

function resultFor(instance: I18n, namespace: string): UseTResult {
  const { lookups, view } = storeFor(instance)
  let held = lookups.get(namespace)
  if (!held) {
    held = result(memoizeSelectorCalls(instance.getFixedT(null, namespace)), view, true)
    lookups.set(namespace, held)
  }
  return held
}

const first = (names: string | readonly string[] | false | undefined): string | undefined =>
  typeof names === 'object' ? names[0] : names || undefined

const subscribeToNothing = () => () => {}

interface Provided {
  i18n?: I18n
  defaultNS?: string | string[]
}

function useProvided(): Provided {
  const provided = use(I18nContext) as Provided | undefined
  const instance = provided?.i18n ?? getI18n()
  const store = instance && storeFor(instance)
  useSyncExternalStore(store?.subscribe ?? subscribeToNothing, () => store?.revision ?? 0)
  return { i18n: instance, defaultNS: provided?.defaultNS }
}

/**
 * The texts of a namespace: `const { t } = useT('issues')`, then `t(($) => $.detail.title)`. `t` and `i18n` keep their
 * identity until the language changes.
 */
export function useT(namespace?: string): UseTResult {
  const { i18n, defaultNS } = useProvided()
  if (!i18n) return notReady
  return resultFor(i18n, namespace ?? first(defaultNS) ?? first(i18n.options.defaultNS) ?? 'translation')
}

/** The interface language, as a tag for `Intl`. */
export function useLocale(): string {
  const { i18n } = useProvided()
  return i18n?.resolvedLanguage ?? i18n?.language ?? 'en'
}
