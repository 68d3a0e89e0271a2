import type { WebPreferences } from 'electron'

/** How every page process is created. `preload` is the page bridge; the arguments tell the page what its window shows. */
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
    // Frames inside the page show what agents and plugins wrote. Without this they could read any server's answers.
    webSecurity: true,
    // The built-in viewer of PDF attachments is a plug-in.
    plugins: true,
    additionalArguments: [`--quorvel-locale=${systemLocale}`, ...additionalArguments],
  }
}
