import { api } from '../api/client.ts'
import { createListed } from '../api/create-listed.ts'
import type { Property, PropertyInput } from '../api/endpoints/catalog.ts'
import { issueKeys } from '../issues/keys.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import { useRefreshingMutation } from '../workspace/use-refreshing-mutation.ts'
import { propertyKeys } from './keys.ts'

/** Changes the definition of a property. Not optimistic, because the server assigns the ids of new options. */
export function useUpdateProperty() {
  const ws = useWorkspaceId()
  return useRefreshingMutation(
    ({ id, ...changes }: PropertyInput & { id: string }) => api.updateProperty(id, changes),
    [propertyKeys.all(ws), issueKeys.all(ws)],
  )
}

export function useCreateProperty() {
  const ws = useWorkspaceId()
  return useRefreshingMutation(
    (property: PropertyInput & Pick<Property, 'name' | 'type'>) =>
      createListed('createProperty', [property], async (here) => (await here.listProperties()).properties),
    [propertyKeys.all(ws)],
  )
}
