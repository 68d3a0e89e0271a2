import { Input, type InputProps } from '@quorvel/ui/components/input.tsx'

interface RepositoryInputProps extends Omit<InputProps, 'onValueChange'> {
  value: string
  onValueChange: (address: string) => void
}

/** Starts with a host name, unlike "owner/repository" and "git@github.com:owner/repository". */
const webAddress = /^[\w-]+(?:\.[\w-]+)+(?::\d+)?(?:\/|$)/

/** The field for a repository's address. It adds "https://" to a web address that was typed without it. */
export function RepositoryInput({ value, onValueChange, ...props }: RepositoryInputProps) {
  const complete = () => {
    const address = value.trim()
    if (webAddress.test(address)) onValueChange(`https://${address}`)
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
