import { matchSupportedLocale } from '@quorvel/core/i18n/languages.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { isReservedSlug } from '@quorvel/core/paths/reserved-slugs.ts'
import { useState } from 'react'
import { randomCelestialWorkspaceIdentity } from './celestial-names.ts'
import { issuePrefix, nameToWorkspaceSlug, WORKSPACE_SLUG_REGEX } from './slug.ts'

/** Form state of a new workspace. The address is derived from the name and the prefix from the address, until the user edits them. */
export function useWorkspaceFields() {
  const { t } = useT('onboarding')
  const locale = useLocale()
  const [name, setName] = useState('')
  /** Undefined while the address is derived from the name. */
  const [ownSlug, setSlug] = useState<string>()
  const [ownPrefix, setOwnPrefix] = useState<string>()
  const [takenSlug, setTakenSlug] = useState<string>()

  const slug = ownSlug ?? nameToWorkspaceSlug(name)
  const writeSlug = (text: string) => {
    setSlug(text)
    setTakenSlug(undefined)
  }
  const slugFault = () => {
    if (slug === '') return undefined
    if (!WORKSPACE_SLUG_REGEX.test(slug)) return t(($) => $.step_workspace.slug_format_error)
    if (isReservedSlug(slug)) return t(($) => $.step_workspace.slug_reserved_error)
    return slug === takenSlug ? t(($) => $.step_workspace.slug_taken_error) : undefined
  }
  const derivedPrefix = issuePrefix(slug)
  const slugError = slugFault()
  return {
    name,
    setName: (text: string) => {
      setName(text)
      if (ownSlug === undefined) setTakenSlug(undefined)
    },
    slug,
    setSlug: writeSlug,
    slugError,
    /** For an address that the server refused. The error stays until the user changes the address. */
    setTakenSlug,
    prefixText: ownPrefix ?? derivedPrefix,
    derivedPrefix,
    prefix: ownPrefix || derivedPrefix,
    setPrefix: setOwnPrefix,
    takeRandomName: () => {
      const identity = randomCelestialWorkspaceIdentity(matchSupportedLocale(locale))
      setName(identity.name)
      writeSlug(identity.slug)
    },
    isComplete: name.trim() !== '' && slug !== '' && slugError === undefined,
  }
}

export type WorkspaceFields = ReturnType<typeof useWorkspaceFields>
