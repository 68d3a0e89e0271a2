import ChooseRuntimePage from '@quorvel/views/agents/screens/choose-runtime.tsx'
import { useDesktopRuntimeContext } from '../daemon/desktop-runtime-context.ts'

/** The page on which users choose a runtime for a new agent, including those of this computer. */
export default function DesktopChooseRuntimePage() {
  return <ChooseRuntimePage {...useDesktopRuntimeContext()} hasLocalMachine />
}
