import posthog from 'posthog-js/dist/module.slim.no-external'
import { ErrorTrackingExtensions } from 'posthog-js/dist/extension-bundles'
import 'posthog-js/dist/exception-autocapture'
import { filterException } from './exception-filter.ts'

type Properties = Record<string, unknown>

/** The part of the analytics service's client that the page uses. */
export interface AnalyticsClient {
  capture(name: string, properties?: Properties, options?: { send_instantly?: boolean }): unknown
  captureException(error: unknown, properties?: Properties): unknown
  identify(userId: string, person?: Properties): void
  /** Adds properties to every event from now on. */
  register(properties: Properties): void
  /** Forgets the user and all registered properties. */
  reset(): void
  /** Removes the listeners for uncaught errors from the page. */
  stopExceptionAutocapture(): void
}

let clients = 0

/**
 * Starts the service's client. Each one has its own name, because the page may already have a client that reports to
 * another server's project.
 */
export function startAnalyticsClient(key: string, host: string): AnalyticsClient {
  clients += 1
  return posthog.init(
    key,
    {
      ...(host && { api_host: host }),
      __extensionClasses: ErrorTrackingExtensions,
      person_profiles: 'identified_only',
      autocapture: false,
      capture_pageview: false,
      capture_pageleave: false,
      capture_heatmaps: false,
      capture_dead_clicks: false,
      capture_performance: false,
      capture_exceptions: {
        capture_unhandled_errors: true,
        capture_unhandled_rejections: true,
        capture_console_errors: false,
      },
      disable_session_recording: true,
      disable_surveys: true,
      disable_external_dependency_loading: true,
      advanced_disable_flags: true,
      before_send: filterException,
    },
    `server-${clients}`,
  )
}
