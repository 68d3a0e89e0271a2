import { records, type Stored } from '../engine/records.ts'

/** A connected account of an app. A team's account has no owner. */
export interface StoredAppAccount extends Stored {
  workspace_id: string
  toolkit_slug: string
  status: 'pending' | 'active' | 'expired' | 'revoked'
  actions_blocked?: boolean
  /** Opens the page on which the person agrees. It serves once. */
  ticket?: string
}
export const accounts = records<StoredAppAccount>('app_account', 'account')
