import type { CommandLine } from 'electron'

const minimumPortal = 'xdg-portal-required-version'

/** Portals before version 3 can only pick files. With this the shell's own dialog takes over, so that folders can be picked. */
export function configureLinuxFileDialogs(
  commandLine: Pick<CommandLine, 'hasSwitch' | 'appendSwitch'>,
  platform: NodeJS.Platform,
): void {
  if (platform === 'linux' && !commandLine.hasSwitch(minimumPortal)) commandLine.appendSwitch(minimumPortal, '3')
}
