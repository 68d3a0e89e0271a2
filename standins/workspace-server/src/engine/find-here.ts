import type { WorkspaceCall } from './call.ts'
import type { Collection, Stored } from './records.ts'
import { gone } from './refusal.ts'

/** The record that a request names, by the `:id` of its path unless another is given. One of another workspace is not there. */
export function findHere<T extends Stored>(call: WorkspaceCall, collection: Collection<T>, id = call.params['id']): T {
  const held = collection.find(call.store, id ?? '')
  return held?.workspace_id === call.workspace.id ? held : gone(collection.noun)
}
