import type { CommandLine } from 'electron'

/**
 * With these switches, any program on the machine could control the pages, and read what they show and store. Electron
 * evaluates them after this file has run.
 */
export function refuseRemoteDebugging(commandLine: Pick<CommandLine, 'removeSwitch'>): void {
  for (const name of ['remote-debugging-port', 'remote-debugging-pipe']) commandLine.removeSwitch(name)
}
