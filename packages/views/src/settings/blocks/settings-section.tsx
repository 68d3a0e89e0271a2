import { useId, type ReactNode } from 'react'

/** Settings that belong together, under a name of their own. */
export function SettingsSection({ title, children }: { title: string; children: ReactNode }) {
  const id = useId()
  return (
    <section aria-labelledby={id} className="mt-7">
      <h3 id={id} className="flex h-7 items-center text-title-sm">
        {title}
      </h3>
      {children}
    </section>
  )
}
