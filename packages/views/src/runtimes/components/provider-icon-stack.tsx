import { ProviderLogo } from './provider-logo.tsx'

const SHOWN = 4
const tile = 'grid h-5 min-w-5 place-items-center rounded-xs ring-1 ring-border not-first:-ml-1'

/** Shows overlapping logos of the agent programs on a machine. */
export function ProviderIconStack({ providers }: { providers: readonly string[] }) {
  if (providers.length === 0) return null
  const hidden = providers.length - SHOWN
  return (
    <span className="inline-flex flex-none">
      {providers.slice(0, SHOWN).map((provider, index) => (
        // A machine can have several runtimes of one program.
        <span key={index} className={`${tile} bg-page-canvas`}>
          <ProviderLogo provider={provider} className="size-3.5" />
        </span>
      ))}
      {hidden > 0 && (
        <span className={`${tile} bg-muted px-0.5 text-micro text-muted-foreground tabular-nums`}>+{hidden}</span>
      )}
    </span>
  )
}
