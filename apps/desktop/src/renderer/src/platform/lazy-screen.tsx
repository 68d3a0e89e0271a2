import { use, type ComponentType } from 'react'

export type LoadScreen = () => Promise<{ default: ComponentType }>
/** Answers nothing once the code is there. */
export type StartScreen = () => Promise<void> | undefined

const loaders: StartScreen[] = []

const FAILED_FOR_MS = 500

/**
 * A screen whose code loads with its first visit. Unlike React's own `lazy` it shows at once when its code is there already: that
 * would leave the page blank first, and React holds back whatever follows a blank page for 300 ms.
 */
export function lazyScreen(load: LoadScreen): { Screen: ComponentType; start: StartScreen } {
  let Loaded: ComponentType | undefined
  let loading: Promise<void> | undefined
  const start = () => {
    if (Loaded) return undefined
    loading ??= load().then(
      (module) => void (Loaded = module.default),
      (error: unknown) => {
        // The page that waits sees the failure first, or it would wait for one try after the other. A later visit tries again.
        setTimeout(() => (loading = undefined), FAILED_FOR_MS)
        throw error
      },
    )
    return loading
  }
  loaders.push(start)
  function Screen() {
    const missing = start()
    if (missing) use(missing)
    return Loaded && <Loaded />
  }
  return { Screen, start }
}

/** By then the first page has asked for its records; code that nobody needs yet must not get in its way. */
const WARM_AFTER_MS = 1000

/** Loads the code of all screens, one at a time while the page has nothing to do, so that no first visit waits for it. */
export async function warmScreens(): Promise<void> {
  await new Promise((resolve) => setTimeout(resolve, WARM_AFTER_MS))
  for (const load of loaders) {
    await new Promise((resolve) => requestIdleCallback(resolve))
    await load()?.catch(() => {}) // the visit will say so
  }
}
