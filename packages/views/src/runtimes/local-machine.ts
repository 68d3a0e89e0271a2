import type { ReactNode } from 'react'

/** What only the desktop knows of the computer that it runs on. In a browser there is none of it. */
export interface LocalMachineProps {
  localDaemonId?: string | null
  /** For its title, and to recognise it by while its daemon has never answered. */
  localMachineName?: string | null
  /** Controls of the daemon, shown on this computer's machine only. */
  localMachineActions?: ReactNode
  hasLocalMachine?: boolean
  /** Its runtimes may still be on their way. */
  bootstrapping?: boolean
}
