import { records, type Stored } from '../engine/records.ts'

/** A user's or team's account for an app. Team accounts have no owner. */
export interface StoredAppAccount extends Stored {
  workspace_id: string
  toolkit_slug: string
  status: 'pending' | 'active' | 'expired' | 'revoked'
  actions_blocked?: boolean
  /** Part of the URL where the user authorises the connection. Valid once. */
  ticket?: string
}
export const accounts = records<StoredAppAccount>('app_account', 'account')
