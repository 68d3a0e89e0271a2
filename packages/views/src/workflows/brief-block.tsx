import { Spinner } from '@quorvel/ui/components/spinner.tsx'

/** Shows the instructions that an agent receives, unchanged. */
export function BriefBlock({ brief, loading = false }: { brief: string; loading?: boolean }) {
  return (
    <div className="max-h-[50vh] overflow-y-auto rounded-md bg-surface-sunken p-3">
      {loading ? <Spinner /> : <pre className="font-mono text-caption whitespace-pre-wrap wrap-anywhere">{brief}</pre>}
    </div>
  )
}
