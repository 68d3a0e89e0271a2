import type { QueryClient } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import type { Doc } from '../api/endpoints/docs.ts'
import { useAuthStore } from '../auth/auth-store.ts'
import { refresh, writeEntry } from '../cache/entries.ts'
import { getCurrentWsId } from '../platform/workspace-identity.ts'
import { contentRevisionOf, docKeys, isDocNotFound, isDocRevisionConflict } from './doc-data.ts'
import {
  backupOf,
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
  /** Whether the draft has changes that the server hasn't saved. */
  dirty: boolean
}

/**
 * Edits a document without a live session. Edits are stored locally, and saved with the revision that they are based
 * on.
 */
export class DocDraft {
  readonly #cache: QueryClient
  readonly #ws: string
  readonly #key: string
  readonly #userId = currentUserId()
  readonly #listeners = new Set<() => void>()
  #doc: Doc
  #enabled = false
  #isOpen = false
  /** The response of the last save. */
  #saved: Doc | undefined
  /** A title that the server has normalized. The typed form is shown until the title is edited again. */
  #normalizedTitle: { typed: string; saved: string } | undefined
  /** The latest known versions, newest last. */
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
    this.#view = this.#buildView()
  }

  getView = (): DocDraftView => this.#view

  subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener)
    return () => void this.#listeners.delete(listener)
  }

  /** Starts following the stored draft. Call this when the page mounts, and the returned function when it unmounts. */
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
      // Deferred, because the page may remount immediately. The draft is then still open and is saved as usual.
      setTimeout(() => {
        if (!this.#isOpen && this.#enabled && this.#status === 'saved') void this.retry()
      })
    }
  }

  /** Updates the known document. `enabled` is false during live editing. */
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
   * `over` is the text that the edit is based on. The editor reports edits with a delay, and a newer version can arrive
   * meanwhile. Saving with that version's revision would revert it.
   */
  change = (patch: Partial<Pick<DocDraftEntry, 'title' | 'content'>>, over?: string): void => {
    if (!this.#isInScope()) return
    if (patch.title !== undefined) this.#normalizedTitle = undefined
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
      // An unchanged title is not sent, or it would revert a rename by somebody else.
      const change = { baseRevision, content, ...(title !== sent.baseTitle && { title }) }
      this.#receive(await api.updateDoc(this.#doc.id, change), sent)
      isSaved = true
    } catch (error) {
      this.#fail(error)
    } finally {
      this.#isSending = false
    }
    this.#changed()
    // Saves edits that were made during this request, right before the page unmounted.
    if (isSaved && !this.#isOpen && this.#enabled) void this.retry()
  }

  /** Continues with the latest version, and keeps the edits as a backup. */
  reload = async (): Promise<void> => {
    try {
      const doc = await api.getDoc(this.#doc.id)
      if (!this.#isInScope()) return
      const entry = this.#entry
      // If the button was pressed twice, the first reload has already turned the edits into a backup.
      const backup = entry && hasUnsavedEdits(entry) ? backupOf(entry) : entry?.backup
      setDocDraft(this.#key, { ...fromDoc(doc), ...(backup && { backup }) })
      this.#keep(doc)
      this.#setStatus('saved')
    } catch {
      if (this.#isInScope()) this.#setStatus('error')
    }
  }

  /**
   * Ends the draft, because the document is now edited live. Edits of the latest version are saved, and the server adds
   * them to the live text. Edits of an older version, or that can't be saved, become a backup.
   */
  setAside = async (): Promise<void> => {
    if (this.#entry?.baseRevision === contentRevisionOf(this.#newest)) await this.retry()
    const entry = this.#entry
    if (!entry || !this.#isInScope() || !hasUnsavedEdits(entry)) return
    setDocDraft(this.#key, { ...fromDoc(this.#newest), backup: backupOf(entry) })
    this.#setStatus('saved')
  }

  /**
   * Continues with the text of a live session that couldn't connect. `baseRevision` is the last revision that the text
   * includes. If it is unknown, saving the text could revert edits by others, so it only becomes a backup.
   */
  carryOver = (content: string, baseRevision: number | undefined): void => {
    if (!this.#isInScope()) return
    if (baseRevision === undefined) keepDocBackup(this.#key, content, this.#newest)
    else {
      const { backup } = this.#entry ?? {}
      setDocDraft(this.#key, { ...fromDoc(this.#newest), ...(backup && { backup }), content, baseRevision })
    }
  }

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

  /** Whether the user and workspace are still those of this draft. Otherwise the draft must not be saved. */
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
      this.#normalizedTitle = { typed: sent.title, saved: doc.title }
    const isContentSame = entry.content === sent.content
    const isMerged = doc.content !== sent.content
    const next: DocDraftEntry = {
      ...entry,
      // The server has merged edits by others into this save, and the text was edited again meanwhile. The next save
      // keeps the old base, so that it is merged as well. With the new base it would revert those edits.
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

  /** Updates a draft without edits to the latest version. A draft with edits is merged by its next save. */
  #reconcile(): void {
    const entry = this.#entry
    if (!entry || hasUnsavedEdits(entry) || this.#isSending) return
    // If the document has the same text as the backup, the backup is no longer needed.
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
    const next = this.#buildView()
    clearTimeout(this.#timer)
    if (this.#isOpen && this.#enabled && next.status === 'saved' && next.dirty)
      this.#timer = setTimeout(this.retry, SAVE_AFTER_MS)
    const { draft, status, dirty } = this.#view
    if (next.status === status && next.dirty === dirty && isSameDraft(next.draft, draft)) return
    this.#view = next
    for (const listener of this.#listeners) listener()
  }

  #buildView(): DocDraftView {
    const held = this.#entry
    const isCurrent = held && (hasUnsavedEdits(held) || held.baseRevision >= contentRevisionOf(this.#newest))
    const entry = isCurrent ? held : { ...fromDoc(this.#newest), ...(held?.backup && { backup: held.backup }) }
    const draft =
      entry.title === this.#normalizedTitle?.saved ? { ...entry, title: this.#normalizedTitle.typed } : entry
    return { draft, status: this.#status, dirty: hasUnsavedEdits(entry) }
  }
}

const currentUserId = () => useAuthStore.getState().user?.id

const isSameDraft = (one: DocDraftEntry, other: DocDraftEntry) =>
  one.title === other.title &&
  one.content === other.content &&
  one.baseRevision === other.baseRevision &&
  one.backup === other.backup
