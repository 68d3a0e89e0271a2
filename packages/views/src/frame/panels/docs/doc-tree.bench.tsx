import type { DocSummary, DocTree as Tree } from '@quorvel/core/api/endpoints/docs.ts'
import { configStore } from '@quorvel/core/config/config-store.ts'
import { docKeys } from '@quorvel/core/docs/doc-data.ts'
import { applyDocUpdated } from '@quorvel/core/realtime/doc-events.ts'
import { createRoot } from 'react-dom/client'
import { InWindow, serveDirectory } from '../../../actors/actors.test-support.tsx'
import { drawn, rest } from '../../../testing/frames.ts'
import { signInAs } from '../../../testing/sign-in-as.ts'
import { testCache } from '../../../testing/test-cache.ts'
import { DocTree } from './doc-tree.tsx'

const FOLDERS = 50
const summary = (index: number): DocSummary => ({
  id: `d${index}`,
  workspaceId: 'acme',
  folderId: `f${index % FOLDERS}`,
  title: `Document ${index}`,
  revision: 1,
  versionCount: 1,
  createdAt: '',
  updatedAt: '',
})

export interface DocTreeFigures {
  /** The time from mounting the panel until it is painted, in ms. */
  open: number
  /** The longest time until a document's new title is visible, in ms. */
  rename: number
}

/** Runs inside a page. */
export async function measureDocTree({ docs = 1000 } = {}): Promise<DocTreeFigures> {
  serveDirectory({})
  signInAs('mira')
  configStore.getState().setFeatureFlags({ docs_v1: true })
  const cache = testCache()
  cache.setQueryData<Tree>(docKeys.tree('acme'), {
    docs: Array.from({ length: docs }, (_, index) => summary(index)),
    folders: Array.from({ length: FOLDERS }, (_, index) => ({
      id: `f${index}`,
      title: `Folder ${index}`,
      parentId: index % 5 === 0 ? null : `f${index - (index % 5)}`,
    })),
  })
  const place = document.body.appendChild(document.createElement('div'))
  place.className = 'flex h-screen w-70 flex-col'
  const root = createRoot(place)
  await rest(300)
  const open = await drawn(() =>
    root.render(
      <InWindow client={cache}>
        <DocTree />
      </InWindow>,
    ),
  )
  await rest(300)

  const renames: number[] = []
  for (let revision = 2; revision < 12; revision += 1) {
    const { id, folderId } = summary(3)
    const doc = { id, folder_id: folderId, title: `Named ${revision}`, revision }
    renames.push(await drawn(() => applyDocUpdated(cache, 'acme', { doc })))
    await rest(50)
  }
  if (!place.textContent?.includes('Named 11')) throw new Error('The tree did not follow the document')
  root.unmount()
  place.remove()
  return { open, rename: Math.max(...renames) }
}
