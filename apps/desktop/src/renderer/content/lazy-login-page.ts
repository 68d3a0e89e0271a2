import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { WindowLoading } from './window-loading.tsx'

/** Loaded on demand, because most users are already signed in when the application starts. */
export const LazyLoginPage = lazyComponent(
  async () => ({ default: (await import('../sign-in/login-page.tsx')).DesktopLoginPage }),
  WindowLoading,
)
