import { ProviderLogo } from './provider-logo.tsx'

/** The provider's logo in the header of a runtime's page. */
export const ProviderMark = ({ provider }: { provider: string }) => (
  <div
    aria-hidden
    className="grid size-12 flex-none place-items-center rounded-lg border border-surface-border bg-surface"
  >
    <ProviderLogo provider={provider} className="size-6" />
  </div>
)
