import { normalizeUrl } from '@quorvel/core/lib/normalize-url.ts'
import { Input, type InputProps } from '@quorvel/ui/components/input.tsx'

interface RepositoryInputProps extends Omit<InputProps, 'onValueChange'> {
  value: string
  onValueChange: (address: string) => void
}

/** The field for a repository's address. It adds "https://" to an address that was typed without it. */
export function RepositoryInput({ value, onValueChange, ...props }: RepositoryInputProps) {
  const complete = () => {
    const address = normalizeUrl(value)
    if (address && address !== value) onValueChange(address)
  }
  return (
    <Input
      type="url"
      placeholder="https://github.com/organization/repository"
      value={value}
      onValueChange={onValueChange}
      onBlur={complete}
      // Before the form is submitted, because the browser refuses an incomplete address.
      onKeyDown={(event) => event.key === 'Enter' && complete()}
      {...props}
    />
  )
}
