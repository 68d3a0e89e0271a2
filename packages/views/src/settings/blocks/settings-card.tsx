import type { ReactNode } from 'react'
import { ObjectSectionCard } from '../../layout/object-page/object-section.tsx'

/** A card that contains the rows of a settings section. */
export const SettingsCard = ({ children }: { children: ReactNode }) => (
  <ObjectSectionCard className="mt-4 empty:hidden in-[section]:mt-2.5">{children}</ObjectSectionCard>
)
