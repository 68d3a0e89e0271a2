import { cn } from '@quorvel/core/lib/cn.ts'
import { Input, type InputProps } from '@quorvel/ui/components/input.tsx'

/** Shows how the service's access tokens begin. */
export const TOKEN_PLACEHOLDER = 'pt-…'

/** Password input for access tokens. Browsers don't autofill it. */
export const SecretInput = ({ className, ...props }: InputProps) => (
  <Input
    type="password"
    autoComplete="new-password"
    spellCheck={false}
    className={cn('font-mono text-label font-normal', className)}
    {...props}
  />
)
