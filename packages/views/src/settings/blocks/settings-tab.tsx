import type { ReactNode } from 'react'

/** The frame of one page of the settings. */
// placeholder: buttons, a way back from details, and where the page's settings apply
export const SettingsTab = ({ title, children }: { title: string; children: ReactNode }) => (
  <div className="mx-auto w-full max-w-188 px-10 pt-10 pb-16">
    <h2 className="text-title-lg">{title}</h2>
    {children}
  </div>
)
