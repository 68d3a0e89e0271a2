import type { WorkspaceCall } from './call.ts'
import type { Collection, Stored } from './records.ts'
import { gone } from './refusal.ts'

/** Returns the record with the `:id` of the path, or with the given id. Throws "not found" for a record of another workspace. */
export function findHere<T extends Stored>(call: WorkspaceCall, collection: Collection<T>, id = call.params['id']): T {
  const held = collection.find(call.store, id ?? '')
  return held?.workspace_id === call.workspace.id ? held : gone(collection.noun)
}
