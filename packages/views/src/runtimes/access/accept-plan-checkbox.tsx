import { Checkbox } from '@quorvel/ui/components/checkbox.tsx'
import type { ReactNode } from 'react'

interface AcceptPlanCheckboxProps {
  checked: boolean
  onChange: (checked: boolean) => void
  children: ReactNode
}

export const AcceptPlanCheckbox = ({ checked, onChange, children }: AcceptPlanCheckboxProps) => (
  <label className="flex items-start gap-2.5">
    <Checkbox className="mt-0.5" checked={checked} onCheckedChange={onChange} />
    <span className="min-w-0 text-pretty">{children}</span>
  </label>
)
