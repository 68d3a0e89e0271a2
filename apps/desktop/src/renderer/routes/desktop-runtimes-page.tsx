/*
 * Passes this computer's runtime context and the state of the cloud runtime flag to the shared
 * page, which receives both as plain props.
 */
import { CLOUD_RUNTIME_FLAG, useFeatureEnabled } from '@quorvel/core/config/feature-flags.ts'
import RuntimesPage from '@quorvel/views/runtimes/screens/runtimes.tsx'
import { useDesktopRuntimeContext } from '../daemon/desktop-runtime-context.ts'

/** The machines page, which marks this computer. */
export default function DesktopRuntimesPage() {
  const cloudRuntimeEnabled = useFeatureEnabled(CLOUD_RUNTIME_FLAG, false)
  return <RuntimesPage {...useDesktopRuntimeContext()} hasLocalMachine cloudRuntimeEnabled={cloudRuntimeEnabled} />
}
