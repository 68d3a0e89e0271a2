import type { ServerAddressProps } from './server-config-panel.tsx'

export function DesktopLoginPage(_: ServerAddressProps) {
  return null
}
