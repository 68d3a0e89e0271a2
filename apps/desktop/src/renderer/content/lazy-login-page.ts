import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { WindowLoading } from './window-loading.tsx'

/** Most starts are signed in and never show it. */
export const LazyLoginPage = lazyComponent(
  async () => ({ default: (await import('../sign-in/login-page.tsx')).DesktopLoginPage }),
  WindowLoading,
)
