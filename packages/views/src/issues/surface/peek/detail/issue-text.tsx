/*
 * Turns Markdown into DOM nodes with the editor's schema and hands clicks on links to the app's
 * navigation. The text goes through `parse` and `toNode` to ProseMirror's serializer. React
 * renders only an empty container and the effect fills it, so the container must not be given
 * React children as well.
 */
import { configStore } from '@quorvel/core/config/config-store.ts'
import { useWorkspaceSlug } from '@quorvel/core/paths/workspace-slug.tsx'
import { DOMSerializer } from '@tiptap/pm/model'
import { useLayoutEffect, useRef, type MouseEvent } from 'react'
import { followLink } from '../../../../editor/host/link-clicks.ts'
import { createDocumentCodec } from '../../../../editor/schema/create-document-codec.ts'
import { useAppOrigin } from '../../../../navigation/app-origin.ts'
import { useOptionalNavigation } from '../../../../navigation/navigation-context.tsx'
import { openLink } from '../../../../navigation/open-link.ts'

/** Written text, to be read. */
// placeholder: mentions that lead somewhere, drawn formulas and diagrams, files that open
export function IssueText({ markdown }: { markdown: string }) {
  const place = useRef<HTMLDivElement>(null)
  const slug = useWorkspaceSlug()
  const appOrigin = useAppOrigin()
  const hasTabs = Boolean(useOptionalNavigation()?.openInNewTab)
  // A layout effect runs before the browser paints, so the text appears together with its
  // container and not a frame later.
  useLayoutEffect(() => {
    const { schema, parse, toNode } = createDocumentCodec({ cdnDomain: configStore.getState().cdnDomain })
    const text = DOMSerializer.fromSchema(schema).serializeFragment(toNode(parse(markdown)).content)
    place.current!.replaceChildren(text)
  }, [markdown])
  // Bound to both `click` and `auxclick`, since a middle click fires only the second.
  const follow = ({ nativeEvent }: MouseEvent) =>
    void followLink(nativeEvent, {
      hasTabs,
      openAttachment: () => false,
      open: (address, intent) => openLink(address, slug, appOrigin, intent),
    })
  return (
    // The links themselves take the keys.
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions, jsx-a11y/click-events-have-key-events
    <div ref={place} className="written-content select-text" onClick={follow} onAuxClick={follow} />
  )
}
