import type { ReactNode } from 'react'
import { ObjectSectionCard } from '../../layout/object-page/object-section.tsx'

/** Groups the rows of one section. */
export const SettingsCard = ({ children }: { children: ReactNode }) => (
  <ObjectSectionCard className="mt-4 in-[section]:mt-2.5">{children}</ObjectSectionCard>
)
