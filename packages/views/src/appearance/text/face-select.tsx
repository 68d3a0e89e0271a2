import { Select, SelectContent, SelectTrigger, SelectValue } from '@quorvel/ui/components/select.tsx'
import type { ReactNode } from 'react'

/** A font in the list. Its name is displayed in the font itself. */
export interface Face<Value extends string> {
  value: Value
  name: string
  /** The CSS font stack. Without it, the name is displayed in the surrounding text's font. */
  stack?: string
}

interface FaceSelectProps<Value extends string> {
  label: string
  faces: readonly Face<Value>[]
  value: Value
  onChange: (value: Value) => void
  className?: string
  /** The options in the list. */
  children: ReactNode
}

export const FaceName = ({ name, stack }: Pick<Face<string>, 'name' | 'stack'>) => (
  <span className="truncate" style={{ fontFamily: stack }}>
    {name}
  </span>
)

export function FaceSelect<Value extends string>({
  label,
  faces,
  value,
  onChange,
  className,
  children,
}: FaceSelectProps<Value>) {
  const current = faces.find((face) => face.value === value)
  return (
    <Select
      items={faces.map((face) => ({ value: face.value, label: face.name }))}
      value={value}
      onValueChange={(next) => next && onChange(next)}
    >
      <SelectTrigger aria-label={label}>
        <SelectValue>{() => current && <FaceName {...current} />}</SelectValue>
      </SelectTrigger>
      <SelectContent align="end" alignItemWithTrigger={false} className={className ?? 'w-auto min-w-64'}>
        {children}
      </SelectContent>
    </Select>
  )
}

/** A text at the end of an option, such as a sample. */
export const FaceNote = ({ children, stack }: { children: ReactNode; stack?: string }) => (
  <span className="ml-auto pl-6 text-caption text-muted-foreground" style={{ fontFamily: stack }}>
    {children}
  </span>
)
