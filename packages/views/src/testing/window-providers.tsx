import { I18nProvider } from '@quorvel/core/i18n/i18n-provider.tsx'
import english from '@quorvel/core/locales/en.ts'
import { WorkspaceSlugProvider } from '@quorvel/core/paths/workspace-slug.tsx'
import { TooltipProvider } from '@quorvel/ui/components/tooltip.tsx'
import { type QueryClient, QueryClientProvider } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import type { NavigationAdapter } from '../navigation/navigation-adapter.ts'
import { NavigationProvider } from '../navigation/navigation-context.tsx'

interface WindowProvidersProps {
  client: QueryClient
  navigation: NavigationAdapter
  /** The workspace's slug. */
  slug: string
  children: ReactNode
}

const texts = { en: english }

/** The providers around every screen, with English texts. */
export const WindowProviders = ({ client, navigation, slug, children }: WindowProvidersProps) => (
  <I18nProvider locale="en" resources={texts}>
    <QueryClientProvider client={client}>
      <NavigationProvider value={navigation}>
        <WorkspaceSlugProvider slug={slug}>
          <TooltipProvider>{children}</TooltipProvider>
        </WorkspaceSlugProvider>
      </NavigationProvider>
    </QueryClientProvider>
  </I18nProvider>
)
