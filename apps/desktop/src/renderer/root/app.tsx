import { I18nProvider } from '@quorvel/core/i18n/i18n-provider.tsx'
import type { Locale } from '@quorvel/core/i18n/languages.ts'
import type { LocaleAdapter } from '@quorvel/core/i18n/locale-adapter.ts'
import type { loadTexts } from '@quorvel/core/locales/load-texts.ts'
import type { OnToast } from '@quorvel/core/realtime/sync.ts'
import { CoreProvider } from '@quorvel/core/start/core-provider.tsx'
import { ThemeProvider } from '@quorvel/ui/components/theme-provider.tsx'
import { Toaster } from '@quorvel/ui/components/sonner.tsx'
import { useMemo } from 'react'
import { toast } from 'sonner'
import { DesktopAuthSessionBridge } from '../bridges/auth-session-bridge.ts'
import { FullStorageNotice } from '../bridges/full-storage-notice.ts'
import { IssueDeepLinkBridge } from '../bridges/issue-deep-link-bridge.ts'
import { useQuestionAtClose } from '../bridges/question-at-close.ts'
import {
  useCmdWCloseTab,
  useEscapeFromFrames,
  useOpenSettingsShortcut,
  useTabSelectionShortcut,
} from '../bridges/window-shortcuts.ts'
import { WorkspaceWindowBridge } from '../bridges/workspace-window-bridge.ts'
import { AppContent } from '../content/app-content.tsx'
import { IssueWindowContent } from '../content/issue-window-content.tsx'
import { NativeContextMenu } from '../context-menu/native-context-menu.tsx'
import { DesktopClientUsageReporter } from '../diagnostics/client-usage-reporter.ts'
import { FreezeReporter } from '../diagnostics/freeze-breadcrumb.ts'
import { DiagnosticRouteReporter } from '../diagnostics/route-reporter.ts'
import { UpdateNotification } from '../desktop-settings/update-notification.tsx'
import { BlockingRuntimeConfigError } from './blocking-runtime-config-error.tsx'
import { ChosenAppearance } from './chosen-appearance.tsx'
import { handleDaemonLogout, handleSessionExpired } from './session-teardown.ts'
import { usePageLocale } from './use-page-locale.ts'
import { useRuntimeConfig } from './use-runtime-config.ts'

interface AppProps {
  locale: Locale
  texts: Awaited<ReturnType<typeof loadTexts>>
  localeAdapter: LocaleAdapter
}

const showNotice: OnToast = (text, kind, description) => void toast[kind](text, { description })

/**
 * Callbacks that only main windows use. An issue window needs no notice when its workspace is gone, because its page
 * says so.
 */
const mainWindowOnly = { onLogout: handleDaemonLogout, onSessionExpired: handleSessionExpired, onToast: showNotice }

const noBridge = { version: 'unknown', os: 'unknown' } as const

/** The root component of main windows and issue windows. */
export function App({ locale, texts, localeAdapter }: AppProps) {
  const { version, os } = window.desktopAPI?.appInfo ?? noBridge
  const isMainWindow = window.desktopAPI?.windowContext.kind !== 'issue'
  const { runtimeConfig, handleServerConfigChange } = useRuntimeConfig()
  const identity = useMemo(() => ({ platform: 'desktop', version, os }), [version, os])

  // Called here instead of in the shell, because these shortcuts also work on the sign-in page and the configuration
  // error page.
  useCmdWCloseTab()
  useQuestionAtClose()
  useOpenSettingsShortcut()
  useTabSelectionShortcut()
  useEscapeFromFrames()
  usePageLocale(locale, localeAdapter)

  const Content = isMainWindow ? AppContent : IssueWindowContent
  return (
    <ThemeProvider>
      <ChosenAppearance />
      <FreezeReporter />
      {runtimeConfig.ok ? (
        <CoreProvider
          // A change of server remounts everything below, because no data of the old server may stay.
          key={`${runtimeConfig.config.apiUrl}|${runtimeConfig.config.wsUrl}`}
          apiBaseUrl={runtimeConfig.config.apiUrl}
          wsUrl={runtimeConfig.config.wsUrl}
          identity={identity}
          locale={locale}
          resources={texts}
          localeAdapter={localeAdapter}
          {...(isMainWindow && mainWindowOnly)}
        >
          <DesktopAuthSessionBridge />
          <NativeContextMenu />
          <FullStorageNotice />
          {isMainWindow && (
            <>
              <DiagnosticRouteReporter />
              <WorkspaceWindowBridge />
              <IssueDeepLinkBridge appUrl={runtimeConfig.config.appUrl} />
              <DesktopClientUsageReporter apiUrl={runtimeConfig.config.apiUrl} />
            </>
          )}
          <Content runtimeConfig={runtimeConfig.config} onServerConfigChange={handleServerConfigChange} />
        </CoreProvider>
      ) : (
        <BlockingRuntimeConfigError locale={locale} message={runtimeConfig.error.message} />
      )}
      {/* These stay mounted when the server changes, so they can't use the texts that CoreProvider provides. */}
      <I18nProvider locale={locale} resources={texts}>
        <Toaster />
        {isMainWindow && <UpdateNotification />}
      </I18nProvider>
    </ThemeProvider>
  )
}
