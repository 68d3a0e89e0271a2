import { useEffect, useState, type ComponentType, type FunctionComponent } from 'react'

export type LazyComponent<Props = object> = FunctionComponent<Props> & {
  /** Loads the code ahead of its first use. Answers nothing once it is there, and never fails: drawing the component will say so. */
  preload: () => Promise<void> | undefined
}

const all: Pick<LazyComponent, 'preload'>[] = []

/**
 * A component whose code is no part of the start. It shows the moment that its code is there, and `Waiting` until then: React's own
 * `lazy` holds back whatever follows a fallback for 300 ms, and never gets over a failure. Here a failure goes to the error boundary,
 * and the next mount tries again.
 */
export function lazyComponent<Props extends object>(
  read: () => Promise<{ default: ComponentType<Props> }>,
  Waiting: ComponentType<NoInfer<Props>> = () => null,
): LazyComponent<Props> {
  let Loaded: ComponentType<Props> | undefined
  let loading: Promise<void> | undefined
  const load = () =>
    (loading ??= read().then(
      (module) => void (Loaded = module.default),
      (error: unknown) => {
        loading = undefined
        throw error
      },
    ))
  const preload = () => (Loaded ? undefined : load().catch(() => {}))

  function Lazy(props: Props) {
    const [Shown, show] = useState(() => Loaded)
    const [failure, fail] = useState<{ error: unknown }>()
    useEffect(() => {
      if (Shown) return
      load().then(
        () => show(() => Loaded),
        (error: unknown) => fail({ error }),
      )
    }, [Shown])
    if (failure) throw failure.error
    return Shown ? <Shown {...props} /> : <Waiting {...props} />
  }
  all.push({ preload })
  return Object.assign(Lazy, { preload })
}

/** Loads the code of all lazy components, one at a time while the page has nothing to do, so that no first use waits for it. */
export async function preloadLazyComponents(): Promise<void> {
  // The list grows on the way: code that arrives brings lazy components of its own.
  // No idle callback: a window that draws no frames may never call one.
  for (const { preload } of all) await scheduler.postTask(preload, { priority: 'background' })
}
