import RuntimesPage from '@quorvel/views/runtimes/screens/runtimes.tsx'
import { useDesktopRuntimeContext } from '../daemon/desktop-runtime-context.ts'

/** The machines, this computer among them. */
export default function DesktopRuntimesPage() {
  return <RuntimesPage {...useDesktopRuntimeContext()} hasLocalMachine />
}
