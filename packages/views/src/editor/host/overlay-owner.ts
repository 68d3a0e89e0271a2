import { createContext, use } from 'react'

/** The composer that a menu or popover belongs to. Such a popup puts it into its `OVERLAY_OWNER` attribute. */
export const EditorOverlayOwnerContext = createContext<string | undefined>(undefined)
export const useEditorOverlayOwner = () => use(EditorOverlayOwnerContext)
