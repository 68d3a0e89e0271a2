import ChooseRuntimePage from '@quorvel/views/agents/screens/choose-runtime.tsx'
import { useDesktopRuntimeContext } from '../daemon/desktop-runtime-context.ts'

/** Where a new agent will run, this computer among the choices. */
export default function DesktopChooseRuntimePage() {
  return <ChooseRuntimePage {...useDesktopRuntimeContext()} hasLocalMachine />
}
