import { create } from 'zustand'

export type SignInStep = 'email' | 'code' | 'password'

interface SignInDraft {
  step: SignInStep
  email: string
  /** The person has just switched to another server. */
  hasChangedServer: boolean
}

const blank: SignInDraft = { step: 'email', email: '', hasChangedServer: false }

/**
 * The inputs of the sign-in page. They are kept outside of it, because it remounts after a change of server and during
 * a sign-in by link. Passwords and codes are not stored here.
 */
export const useSignInDraft = create<SignInDraft>()(() => blank)

export const resetSignInDraft = (): void => useSignInDraft.setState(blank)
