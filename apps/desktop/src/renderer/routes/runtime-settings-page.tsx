import SharedRuntimeSettingsPage from '@quorvel/views/runtimes/screens/runtime-settings.tsx'
import { useParams } from 'react-router'

/** The settings page of a runtime. */
export default function RuntimeSettingsPage() {
  const { id, runtimeId } = useParams()
  return id && runtimeId ? <SharedRuntimeSettingsPage machineId={id} runtimeId={runtimeId} /> : null
}
