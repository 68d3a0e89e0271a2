import type { CommandLine } from 'electron'

const minimumPortal = 'xdg-portal-required-version'

/**
 * Desktop portals before version 3 can't pick folders. With this switch, Electron shows its own dialog instead of
 * an older portal's.
 */
export function configureLinuxFileDialogs(
  commandLine: Pick<CommandLine, 'hasSwitch' | 'appendSwitch'>,
  platform: NodeJS.Platform,
): void {
  if (platform === 'linux' && !commandLine.hasSwitch(minimumPortal)) commandLine.appendSwitch(minimumPortal, '3')
}
