import { create } from 'zustand'

export type SignInStep = 'email' | 'code' | 'password'

interface SignInDraft {
  step: SignInStep
  email: string
  /** The person has just chosen another server. */
  hasChangedServer: boolean
}

const blank: SignInDraft = { step: 'email', email: '', hasChangedServer: false }

/**
 * What stands on the sign-in page. It lies outside the page, which is drawn anew after a change of server and while a sign-in
 * link is tried. Passwords and codes stay in their fields.
 */
export const useSignInDraft = create<SignInDraft>()(() => blank)

export const resetSignInDraft = (): void => useSignInDraft.setState(blank)
