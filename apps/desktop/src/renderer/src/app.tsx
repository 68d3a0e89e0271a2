/*
 * Starts the desktop window: it passes the bridge's configuration to the shared providers and
 * shows the issues of the first workspace. Data arrives in steps, as the user in the auth store
 * enables the workspace query, and its result sets the current workspace and brings up the screen.
 */
import { useQuery } from '@tanstack/react-query'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import type { loadTexts } from '@quorvel/core/locales/load-texts.ts'
import { CoreProvider } from '@quorvel/core/platform/core-provider.tsx'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { workspaceListOptions } from '@quorvel/core/workspace/workspace-list.ts'
import { ThemeProvider } from '@quorvel/ui/components/common/theme-provider.tsx'
import IssuesScreen from '@quorvel/views/issues/screens/issues.tsx'
import { useEffect } from 'react'

interface AppProps {
  locale: string
  texts: Awaited<ReturnType<typeof loadTexts>>
}

export function App({ locale, texts }: AppProps) {
  const { runtimeConfig, appInfo } = window.desktopAPI!
  // Without a valid configuration there is no server to connect to, so the message is shown as
  // plain text, outside the providers.
  if (!runtimeConfig.ok) return runtimeConfig.error.message
  const { apiUrl, wsUrl } = runtimeConfig.config
  return (
    <ThemeProvider>
      <CoreProvider
        apiBaseUrl={apiUrl}
        wsUrl={wsUrl}
        identity={{ platform: 'desktop', ...appInfo }}
        locale={locale}
        resources={texts}
      >
        <Content />
      </CoreProvider>
    </ThemeProvider>
  )
}

function Content() {
  const user = useAuthStore((state) => state.user)
  // The list isn't requested until somebody is signed in. Until it arrives, the header and the
  // area below stay empty.
  const { data: workspaces } = useQuery({ ...workspaceListOptions(), enabled: user !== null })
  useEffect(
    () => window.desktopAPI?.onAuthToken((token) => void useAuthStore.getState().loginWithToken(token, () => true)),
    [],
  )
  // Undefined while loading and also for a user without workspaces.
  const workspace = workspaces?.[0]
  useEffect(() => {
    if (workspace) setCurrentWorkspace(workspace.slug, workspace.id)
  }, [workspace])
  return (
    <main className="flex h-dvh flex-col bg-background text-foreground">
      <header className="flex h-12 flex-none items-center border-b px-4 font-medium">{workspace?.name}</header>
      <div className="min-h-0 flex-1">{workspace && <IssuesScreen />}</div>
    </main>
  )
}
