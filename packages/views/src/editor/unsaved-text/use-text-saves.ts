import { UnsavedTextKeeper } from '@quorvel/core/drafts/unsaved-text-keeper.ts'
import {
  type TextField,
  unsavedTextKey,
  unsavedTextsOf,
  useUnsavedTextStore,
} from '@quorvel/core/drafts/unsaved-text-store.ts'
import { useLeftTexts } from '@quorvel/core/drafts/use-left-texts.ts'
import { inThisWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { useWS, type WSContextValue } from '@quorvel/core/realtime/ws-context.ts'
import { type QueryClient, useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useState, useSyncExternalStore } from 'react'
import { TextSaves, type TextSavesDependencies } from './text-saves.ts'

/** A title or description and its unsaved changes, shared by the pages that show it. Saving continues after a page was left. */
class OpenText {
  readonly saves: TextSaves
  readonly #texts: Map<string, OpenText>
  readonly #key: string
  #pages = 0
  #onReconnect: WSContextValue['onReconnect'] = () => () => {}
  #stopRetrying = () => {}

  constructor(texts: Map<string, OpenText>, key: string, dependencies: TextSavesDependencies) {
    this.#texts = texts
    this.#key = key
    this.saves = new TextSaves(dependencies)
    this.saves.subscribe(this.#update)
    texts.set(key, this)
  }

  open(onReconnect: WSContextValue['onReconnect']): () => void {
    this.#pages += 1
    this.#onReconnect = onReconnect
    this.#update()
    return () => {
      this.#pages -= 1
      this.#update()
    }
  }

  /** Keeps the text, and retries after an outage, while a page shows it or something is unsaved. */
  readonly #update = (): void => {
    if (this.#pages > 0 || this.saves.getState().unsaved !== null) {
      this.#texts.set(this.#key, this)
      // Adding the same callback again has no effect.
      this.#stopRetrying = this.#onReconnect(this.saves.retry)
      return
    }
    if (this.#texts.get(this.#key) === this) this.#texts.delete(this.#key)
    this.#stopRetrying()
  }
}

const openTexts = new WeakMap<QueryClient, Map<string, OpenText>>()

interface EditedText {
  field: TextField
  /** Id of the record that the text belongs to. */
  id: string
  /** The server's text, as far as the page knows it. */
  saved: string
}

type Server = Pick<TextSavesDependencies, 'read' | 'send'>

function openText(cache: QueryClient, { field, id }: EditedText, { read, send }: Server): OpenText {
  const texts = openTexts.get(cache) ?? new Map<string, OpenText>()
  openTexts.set(cache, texts)
  const key = unsavedTextKey(field, id)
  const known = texts.get(key)
  if (known) return known

  const keeper = new UnsavedTextKeeper(field, id)
  return new OpenText(texts, key, {
    read,
    send: inThisWorkspace(send),
    // Leaves out `shared`, so that no live session merges the text later. A request may have saved it already, and it would
    // be there twice.
    remember: (draft) => (draft ? keeper.keep({ ...draft, shared: undefined }) : keeper.drop()),
  })
}

/**
 * Saves a title or description that is edited in place. Begins with text that a closed window couldn't save. With
 * `resumesFirst: false`, it waits until `resume` is called. Later values of `server` are ignored. Its functions must still
 * work after the page was left, because saving continues.
 */
export function useTextSaves(text: EditedText, server: Server, { resumesFirst = true } = {}) {
  const { field, id, saved } = text
  const cache = useQueryClient()
  const [open] = useState(() => openText(cache, text, server))
  const { saves } = open
  const state = useSyncExternalStore(saves.subscribe, saves.getState)
  const look = useEffectEvent((_saved: string, _unsaved: unknown) => saves.look())
  useEffect(() => look(saved, state.unsaved), [saved, state.unsaved])
  const { onReconnect, getStatus } = useWS()
  useEffect(() => {
    const close = open.open(onReconnect)
    // The connection can have been restored while the window showed another workspace. This page didn't notice that, so it retries a failed
    // save now.
    if (getStatus() === 'connected') open.saves.retry()
    return close
  }, [open, onReconnect, getStatus])

  const { left, find, discard } = useLeftTexts(field, id, saved)
  const [isReady, setReady] = useState(
    () => saves.getState().unsaved !== null || unsavedTextsOf(field, id).length === 0,
  )
  /** Saves the newest text that a closed window couldn't save. Older ones are only offered for copying, because they would overwrite it. */
  const resume = async () => {
    const [newest] = await find()
    if (!newest || saves.getState().unsaved !== null) return
    saves.add(newest)
    useUnsavedTextStore.getState().drop(newest.key)
  }
  const resumeFirst = useEffectEvent(async () => {
    if (resumesFirst) await resume()
  })
  useEffect(() => {
    let isMounted = true
    void resumeFirst().then(() => isMounted && setReady(true))
    return () => {
      isMounted = false
    }
  }, [])
  /** `isReady` is false until stored texts have been checked, because an editor must start with the unsaved text. */
  return { saves, isReady, resume, left, discardLeft: discard, ...state }
}

export type EditedTextState = ReturnType<typeof useTextSaves>
