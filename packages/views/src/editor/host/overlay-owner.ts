import { createContext, use } from 'react'

/** The id of the composer to which a menu or popover belongs. The popup must set it as its `OVERLAY_OWNER` attribute. */
export const EditorOverlayOwnerContext = createContext<string | undefined>(undefined)
export const useEditorOverlayOwner = () => use(EditorOverlayOwnerContext)
