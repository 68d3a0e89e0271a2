import { useEffect, useState, type ComponentType, type FunctionComponent } from 'react'

export type LazyComponent<Props = object> = FunctionComponent<Props> & {
  /**
   * Loads the code before its first use. Returns `undefined` once it is loaded. Never rejects: rendering reports the
   * failure.
   */
  preload: () => Promise<void> | undefined
}

const all: Pick<LazyComponent, 'preload'>[] = []

/**
 * A component whose code loads on first use, with `Waiting` shown until then. React's own `lazy` shows the component up
 * to 300 ms late and never retries. Here a failure reaches the error boundary, and the next mount tries again.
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

/** Loads the code of all lazy components in the background, one at a time, so that no first use has to wait. */
export async function preloadLazyComponents(): Promise<void> {
  // The list grows during the loop, because loaded code can register more lazy components.
  // Not `requestIdleCallback`, which may never run in a window that paints no frames.
  for (const { preload } of all) await scheduler.postTask(preload, { priority: 'background' })
}
