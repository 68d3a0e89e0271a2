import type { WebPreferences } from 'electron'
import { localeSwitch } from '../shared/launch-switches.ts'

/**
 * The settings of every page's process. `preload` is the preload script; the switches tell the page what its window
 * shows.
 */
export function createRendererWebPreferences(
  preload: string,
  systemLocale: string,
  additionalArguments: readonly string[] = [],
): WebPreferences {
  return {
    preload,
    sandbox: true,
    contextIsolation: true,
    nodeIntegration: false,
    // Frames inside the page show content by agents and plugins. Without this, they could read responses from any
    // server.
    webSecurity: true,
    // By default, Chromium only uses its cache of compiled scripts from the third start on.
    v8CacheOptions: 'bypassHeatCheck',
    // Needed for Chromium's built-in PDF viewer, which shows attachments.
    plugins: true,
    additionalArguments: [localeSwitch + systemLocale, ...additionalArguments],
  }
}
