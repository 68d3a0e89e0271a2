import type { ReactNode } from 'react'

/** Information about this computer that only the desktop application has. In a browser, all of it is undefined. */
export interface LocalMachineProps {
  localDaemonId?: string | null
  /** The computer's name. Also identifies its machine in the list while the daemon's id is unknown. */
  localMachineName?: string | null
  /** Controls for the local daemon, shown only on this computer's machine. */
  localMachineActions?: ReactNode
  hasLocalMachine?: boolean
  /** The daemon is starting, so its runtimes may not be registered yet. */
  bootstrapping?: boolean
}
