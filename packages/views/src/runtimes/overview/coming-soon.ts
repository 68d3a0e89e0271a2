export interface ComingSoonService {
  /** The provider whose logo is shown. */
  provider: string
  name: string
  vendor: string
}

/** Cloud services that are announced but not offered yet. */
export const COMING_SOON_SERVICES: readonly ComingSoonService[] = [
  { provider: 'codex', name: 'Codex Cloud', vendor: 'Codex' },
  { provider: 'cursor', name: 'Cursor Cloud', vendor: 'Cursor' },
]
