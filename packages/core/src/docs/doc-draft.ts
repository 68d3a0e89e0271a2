import type { QueryClient } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import type { Doc } from '../api/endpoints/docs.ts'
import { useAuthStore } from '../auth/auth-store.ts'
import { refresh, writeEntry } from '../cache/entries.ts'
import { getCurrentWsId } from '../platform/workspace-identity.ts'
import { contentRevisionOf, docKeys, isDocNotFound, isDocRevisionConflict } from './doc-data.ts'
import {
  docDraftKey,
  type DocDraftEntry,
  fromDoc,
  hasUnsavedEdits,
  keepDocBackup,
  removeDocDraft,
  setDocDraft,
  useDocDraftStore,
} from './doc-draft-store.ts'

const SAVE_AFTER_MS = 1500

export type DocDraftStatus = 'saved' | 'saving' | 'conflict' | 'error'

export interface DocDraftView {
  draft: DocDraftEntry
  status: DocDraftStatus
  /** Something in it is not saved. */
  dirty: boolean
}

/** One page's way of editing a document alone: what is typed is kept on this machine, and saved over the revision that it started from. */
export class DocDraft {
  readonly #cache: QueryClient
  readonly #ws: string
  readonly #key: string
  readonly #userId = currentUserId()
  readonly #listeners = new Set<() => void>()
  #doc: Doc
  #enabled = false
  #isOpen = false
  /** The copy that this page's last save returned. */
  #saved: Doc | undefined
  /** The server tidied a title. Its typed form is shown until somebody goes on typing there. */
  #tidied: { typed: string; saved: string } | undefined
  /** The latest copies, the newest last. */
  readonly #known: Doc[] = []
  #isSending = false
  #status: DocDraftStatus = 'saved'
  #timer: ReturnType<typeof setTimeout> | undefined
  #stopFollowing: (() => void) | undefined
  #view: DocDraftView

  constructor(cache: QueryClient, ws: string, doc: Doc) {
    this.#cache = cache
    this.#ws = ws
    this.#key = docDraftKey(ws, doc.id)
    this.#doc = doc
    this.#known.push(doc)
    this.#view = this.#look()
  }

  getView = (): DocDraftView => this.#view

  subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener)
    return () => void this.#listeners.delete(listener)
  }

  /** While the page shows the document. */
  open = (): (() => void) => {
    this.#isOpen = true
    let entry = this.#entry
    this.#stopFollowing = useDocDraftStore.subscribe(() => {
      if (entry === this.#entry) return
      entry = this.#entry
      this.#changed()
    })
    this.#reconcile()
    this.#changed()
    return () => {
      this.#isOpen = false
      this.#stopFollowing?.()
      clearTimeout(this.#timer)
      // A page that is only mounted anew goes on by itself.
      setTimeout(() => {
        if (!this.#isOpen && this.#enabled && this.#status === 'saved') void this.retry()
      })
    }
  }

  /** Takes over the document as it is known now, and whether it is edited here at all. */
  follow(doc: Doc, enabled: boolean): void {
    const isNew = doc !== this.#doc
    this.#doc = doc
    this.#enabled = enabled
    if (isNew) {
      this.#remember(doc)
      this.#reconcile()
    }
    this.#changed()
  }

  /**
   * `over` is the text that the person saw when they began to type. An editor tells of typing a little later, and by then somebody else's
   * words can be here: a save that claimed to know them would take them out.
   */
  change = (patch: Partial<Pick<DocDraftEntry, 'title' | 'content'>>, over?: string): void => {
    if (!this.#isInScope()) return
    if (patch.title !== undefined) this.#tidied = undefined
    const seen = over === undefined ? undefined : this.#known.findLast(({ content }) => content.trim() === over.trim())
    const entry = this.#entry
    const start = entry && (hasUnsavedEdits(entry) || !seen) ? entry : { ...entry, ...fromDoc(seen ?? this.#newest) }
    setDocDraft(this.#key, { ...start, ...patch })
  }

  /** Saves now. */
  retry = async (): Promise<void> => {
    const sent = this.#entry
    if (!sent || !hasUnsavedEdits(sent) || !this.#isInScope() || this.#isSending) return
    this.#isSending = true
    this.#setStatus('saving')
    const { baseRevision, title, content } = sent
    let isSaved = false
    try {
      // An untouched title stays out, or it would undo what somebody else has called the document meanwhile.
      const change = { baseRevision, content, ...(title !== sent.baseTitle && { title }) }
      this.#receive(await api.updateDoc(this.#doc.id, change), sent)
      isSaved = true
    } catch (error) {
      this.#fail(error)
    } finally {
      this.#isSending = false
    }
    this.#changed()
    // Typed while the last save of a page that is gone was on its way.
    if (isSaved && !this.#isOpen && this.#enabled) void this.retry()
  }

  /** Goes on from the latest copy. The edits made so far are kept beside it. */
  reload = async (): Promise<void> => {
    try {
      const doc = await api.getDoc(this.#doc.id)
      if (!this.#isInScope()) return
      const { title, content } = this.#entry ?? {}
      const backup = title === undefined || content === undefined ? undefined : { title, content }
      setDocDraft(this.#key, { ...fromDoc(doc), ...(backup && { backup }) })
      this.#keep(doc)
      this.#setStatus('saved')
    } catch {
      if (this.#isInScope()) this.#setStatus('error')
    }
  }

  /** Keeps unsaved edits for reading, because the document is edited live. */
  setAside = (): void => {
    const entry = this.#entry
    if (!entry || !this.#isInScope() || !hasUnsavedEdits(entry)) return
    const { title, content } = entry
    setDocDraft(this.#key, { ...fromDoc(this.#newest), backup: { title, content } })
  }

  /**
   * Goes on with a text from a live session that could not connect. `baseRevision` is the last revision that the session contained; where
   * that isn't known, saving could take out what others wrote, and the text is only kept.
   */
  carryOver = (content: string, baseRevision: number | undefined): void => {
    if (!this.#isInScope()) return
    if (baseRevision === undefined) keepDocBackup(this.#key, content)
    else {
      const { backup } = this.#entry ?? {}
      setDocDraft(this.#key, { ...fromDoc(this.#newest), ...(backup && { backup }), content, baseRevision })
    }
  }

  /** Gives up what was set aside. */
  dropBackup = (): void => {
    if (!this.#entry || !this.#isInScope()) return
    const entry = { ...this.#entry }
    delete entry.backup
    if (hasUnsavedEdits(entry)) setDocDraft(this.#key, entry)
    else removeDocDraft(this.#key)
  }

  get #entry(): DocDraftEntry | undefined {
    return useDocDraftStore.getState().entries[this.#key]
  }

  get #newest(): Doc {
    return this.#saved && this.#saved.revision > this.#doc.revision ? this.#saved : this.#doc
  }

  /** Another workspace or person must get nothing of what was typed here. */
  #isInScope(): boolean {
    return getCurrentWsId() === this.#ws && currentUserId() === this.#userId
  }

  #remember(doc: Doc): void {
    this.#known.push(doc)
    if (this.#known.length > 10) this.#known.shift()
  }

  #keep(doc: Doc): void {
    this.#remember(doc)
    writeEntry(this.#cache, docKeys.detail(this.#ws, doc.id), doc)
  }

  #receive(doc: Doc, sent: DocDraftEntry): void {
    const entry = this.#entry
    if (!entry || !this.#isInScope()) {
      this.#setStatus('saved')
      return
    }
    this.#keep(doc)
    this.#saved = doc
    const isTitleSame = entry.title === sent.title
    if (isTitleSame && sent.title !== sent.baseTitle && doc.title !== sent.title)
      this.#tidied = { typed: sent.title, saved: doc.title }
    const isContentSame = entry.content === sent.content
    const isMerged = doc.content !== sent.content
    const next: DocDraftEntry = {
      ...entry,
      // Typed on over a text into which the server has merged somebody else's words: the next save starts where this one did, so that
      // it is merged as well, or refused, and never takes those words out again.
      ...(isMerged && !isContentSame ? {} : { baseContent: doc.content, baseRevision: doc.revision }),
      baseTitle: doc.title,
      title: isTitleSame ? doc.title : entry.title,
      content: isContentSame ? doc.content : entry.content,
    }
    if (hasUnsavedEdits(next) || next.backup) setDocDraft(this.#key, next)
    else removeDocDraft(this.#key)
    refresh(this.#cache, docKeys.all(this.#ws))
    this.#setStatus('saved')
  }

  #fail(error: unknown): void {
    if (!this.#isInScope()) {
      this.#setStatus('saved')
      return
    }
    const isConflict = isDocRevisionConflict(error)
    if (isConflict || isDocNotFound(error))
      refresh(this.#cache, docKeys.detail(this.#ws, this.#doc.id), { exact: true })
    this.#setStatus(isConflict ? 'conflict' : 'error')
  }

  /** Lets an entry without edits follow the document. One with edits is left to its next save. */
  #reconcile(): void {
    const entry = this.#entry
    if (!entry || hasUnsavedEdits(entry) || this.#isSending) return
    // The server has received a kept text after all.
    const isBackupSaved = entry.backup?.content.trim() === this.#doc.content.trim()
    if (!entry.backup || isBackupSaved) removeDocDraft(this.#key)
    else if (entry.baseRevision !== contentRevisionOf(this.#doc))
      setDocDraft(this.#key, { ...fromDoc(this.#doc), backup: entry.backup })
  }

  #setStatus(status: DocDraftStatus): void {
    this.#status = status
    this.#changed()
  }

  #changed(): void {
    const next = this.#look()
    clearTimeout(this.#timer)
    if (this.#isOpen && this.#enabled && next.status === 'saved' && next.dirty)
      this.#timer = setTimeout(this.retry, SAVE_AFTER_MS)
    const { draft, status, dirty } = this.#view
    if (next.status === status && next.dirty === dirty && isSameDraft(next.draft, draft)) return
    this.#view = next
    for (const listener of this.#listeners) listener()
  }

  #look(): DocDraftView {
    const held = this.#entry
    const isCurrent = held && (hasUnsavedEdits(held) || held.baseRevision >= contentRevisionOf(this.#newest))
    const entry = isCurrent ? held : { ...fromDoc(this.#newest), ...(held?.backup && { backup: held.backup }) }
    const draft = entry.title === this.#tidied?.saved ? { ...entry, title: this.#tidied.typed } : entry
    return { draft, status: this.#status, dirty: hasUnsavedEdits(entry) }
  }
}

const currentUserId = () => useAuthStore.getState().user?.id

const isSameDraft = (one: DocDraftEntry, other: DocDraftEntry) =>
  one.title === other.title &&
  one.content === other.content &&
  one.baseRevision === other.baseRevision &&
  one.backup === other.backup
