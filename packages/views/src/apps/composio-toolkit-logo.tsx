import { firstOf, initialsOf } from '@quorvel/core/actors/initials.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useState } from 'react'
import { composioToolkitLogoUrl } from './toolkit-logo-url.ts'

interface ComposioToolkitLogoProps {
  slug: string
  name: string
  /** The logo's URL in the app catalog. Used if the integration service has no logo. */
  fallbackLogo?: string
  /** Class names, for example to change the default size of 32 px. */
  className?: string
}

/** The logo of a connected app, or the first letter of its name. */
export function ComposioToolkitLogo({ slug, name, fallbackLogo = '', className }: ComposioToolkitLogoProps) {
  const light = composioToolkitLogoUrl(slug)
  const dark = composioToolkitLogoUrl(slug, 'dark')
  const shared = { letter: firstOf(initialsOf(name || slug), 1), className }
  // Resets the failed addresses when the app changes.
  const key = `${slug} ${fallbackLogo}`
  return (
    <>
      <LogoTile key={`light ${key}`} {...shared} addresses={[fallbackLogo, light]} themeClass="dark:hidden" />
      <LogoTile key={`dark ${key}`} {...shared} addresses={[dark, fallbackLogo, light]} themeClass="not-dark:hidden" />
    </>
  )
}

interface LogoTileProps {
  /** The possible URLs of the logo. They are tried in this order until one loads. */
  addresses: string[]
  letter: string
  themeClass: string
  className: string | undefined
}

function LogoTile({ addresses, letter, themeClass, className }: LogoTileProps) {
  const [failures, setFailures] = useState(0)
  const address = [...new Set(addresses)].filter(Boolean)[failures]
  const tile = cn('size-8 flex-none rounded-sm text-label', className, themeClass)
  // Browsers don't load hidden lazy images, so only the current theme's logo is fetched.
  if (address)
    return (
      <img
        key={address}
        src={address}
        alt=""
        loading="lazy"
        draggable={false}
        className={cn(tile, 'object-contain')}
        onError={() => setFailures(failures + 1)}
      />
    )
  return (
    <span aria-hidden className={cn(tile, 'inline-flex items-center justify-center bg-muted text-muted-foreground')}>
      {letter}
    </span>
  )
}
