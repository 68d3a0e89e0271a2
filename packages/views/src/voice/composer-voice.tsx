import type { FocusEventHandler, RefObject } from 'react'
import { useRef } from 'react'

export interface ComposerVoiceOptions {
  /** Receives the transcribed text. False when it could not be inserted. */
  insert: (text: string) => boolean
  /** Sends what was dictated. Without it, dictation only inserts. */
  submit?: () => void
  /** Opens a composer that is still a plain line. */
  activate?: () => void
  /** What the composer writes for. */
  scope: string
  disabled?: boolean
}

/** The dictation of one composer. */
export interface ComposerVoice {
  /** A recording runs in the composer's own strip. */
  showStrip: boolean
  /** For the composer's box. */
  rootRef: RefObject<HTMLDivElement | null>
  onFocusCapture: FocusEventHandler
}

const ignore = () => {}

/** Registers a composer as a place to dictate into. */
// placeholder: dictation; until then, no composer listens
export function useComposerVoice(_options: ComposerVoiceOptions): ComposerVoice {
  const rootRef = useRef<HTMLDivElement>(null)
  return { showStrip: false, rootRef, onFocusCapture: ignore }
}

/** Shows a recording, with the ways to cancel, insert or send it. */
// placeholder: dictation
export const VoiceStrip = (_props: { voice: ComposerVoice }) => null
