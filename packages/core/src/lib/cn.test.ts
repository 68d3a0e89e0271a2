import { expect, it } from 'vitest'
import { cn } from './cn.ts'

it.each([
  { given: 'text-body text-muted-foreground', kept: 'text-body text-muted-foreground' },
  { given: 'text-body text-caption', kept: 'text-caption' },
  { given: 'rounded-card rounded-menu', kept: 'rounded-menu' },
])('knows the names of the design: $given', ({ given, kept }) => {
  expect(cn(given)).toBe(kept)
})
