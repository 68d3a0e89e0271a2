import type { PluginConfigField } from '@quorvel/core/api/endpoints/plugins.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Field, FieldDescription, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { Input, type InputProps } from '@quorvel/ui/components/input.tsx'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '@quorvel/ui/components/select.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { Textarea } from '@quorvel/ui/components/textarea.tsx'
import { useId, useState } from 'react'

/** The value of a plugin's setting. Undefined values are left out when the settings are saved. */
export type ConfigValue = string | number | boolean | undefined

interface ConfigFieldProps {
  field: PluginConfigField
  value: ConfigValue
  /** The unsaved text of a secret field. */
  secret: string
  isSecretSet: boolean
  disabled: boolean
  /** True while the settings are being saved. */
  readOnly: boolean
  onChange: (value: ConfigValue) => void
  onSecretChange: (secret: string) => void
}

export function ConfigField(props: ConfigFieldProps) {
  const { label, description, required, type, key } = props.field
  const id = useId()
  const name = (
    <FieldLabel htmlFor={id}>
      {label || key}
      {required && (
        <span aria-hidden className="text-destructive">
          *
        </span>
      )}
    </FieldLabel>
  )
  const hint = description && <FieldDescription>{description}</FieldDescription>
  if (type === 'bool')
    return (
      <Field orientation="horizontal">
        <div className="min-w-0 flex-1">
          {name}
          {hint}
        </div>
        <Control {...props} id={id} />
      </Field>
    )
  return (
    <Field>
      {name}
      {hint}
      <Control {...props} id={id} />
    </Field>
  )
}

function Control({
  id,
  field: { type, options, placeholder, multiline, required },
  value,
  secret,
  isSecretSet,
  disabled,
  readOnly,
  onChange,
  onSecretChange,
}: ConfigFieldProps & { id: string }) {
  const { t } = useT('settings')
  const text = typeof value === 'string' ? value : ''
  const shared = { id, disabled, readOnly, placeholder, 'aria-required': required }
  if (type === 'bool')
    return (
      <Switch {...{ id, disabled, readOnly }} checked={value === true} onCheckedChange={(isOn) => onChange(isOn)} />
    )
  if (type === 'secret')
    return (
      <Input
        {...shared}
        type="password"
        autoComplete="off"
        placeholder={isSecretSet ? t(($) => $.plugins.config.secret_set) : placeholder}
        value={secret}
        onValueChange={onSecretChange}
      />
    )
  if (type === 'enum')
    return (
      <Select value={text || null} {...{ disabled, readOnly }} onValueChange={(next) => next && onChange(next)}>
        <SelectTrigger id={id} className="w-full">
          <SelectValue placeholder={placeholder} />
        </SelectTrigger>
        <SelectContent>
          {options.map((option) => (
            <SelectItem key={option} value={option}>
              {option}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
    )
  if (type === 'number')
    return <NumberInput {...shared} number={typeof value === 'number' ? value : undefined} onNumberChange={onChange} />
  if (multiline)
    return (
      <Textarea {...shared} rows={4} value={text} onChange={({ currentTarget }) => onChange(currentTarget.value)} />
    )
  return <Input {...shared} value={text} onValueChange={onChange} />
}

interface NumberInputProps extends Omit<InputProps, 'value'> {
  number: number | undefined
  onNumberChange: (number: number | undefined) => void
}

function NumberInput({ number, onNumberChange, ...props }: NumberInputProps) {
  /** The text while it is being typed, because "1.50" is the same number as "1.5". */
  const [typed, setTyped] = useState<string>()
  return (
    <Input
      {...props}
      type="number"
      step="any"
      value={typed ?? String(number ?? '')}
      onValueChange={(text) => {
        setTyped(text)
        onNumberChange(text.trim() === '' ? undefined : Number(text))
      }}
      onBlur={() => setTyped(undefined)}
    />
  )
}
