/*
 * Shows the title and content editors in the gallery, both filled and empty, together with the
 * menus that belong to them. A long Markdown sample fills the large editor, while the small one
 * starts empty and passes what is typed through state into a preformatted block below it. The
 * menus are drawn directly from their list components, without an editor around them. Everything
 * sits inside GalleryWorkspace, which also supplies the issue that the sample mentions.
 */
import { ContentEditor } from '@quorvel/views/editor/content-editor.tsx'
import { TitleEditor } from '@quorvel/views/editor/title-editor.tsx'
import { BlockInsertList } from '@quorvel/views/editor/extensions/block-menu/block-insert-list.tsx'
import { BLOCK_MENU_ITEMS } from '@quorvel/views/editor/extensions/block-menu/block-kinds.ts'
import { cachedMentions } from '@quorvel/views/editor/extensions/mention/mention-candidates.ts'
import { MentionList } from '@quorvel/views/editor/extensions/mention/mention-list.tsx'
import { BUILTIN_COMMANDS } from '@quorvel/views/editor/extensions/slash/command-menu.ts'
import { SlashCommandList } from '@quorvel/views/editor/extensions/slash/slash-command-list.tsx'
import { useQueryClient } from '@tanstack/react-query'
import { useState, type ReactNode } from 'react'
import { GalleryWorkspace, richIssue } from '../gallery-workspace.tsx'
import { useWords } from '../settings.ts'

/**
 * Being a template literal, the sample needs its backticks escaped and its backslashes doubled:
 * `\\sum` reaches the editor as `\sum`. The issue mention takes its id from richIssue, so it
 * follows that issue if its id changes. The line breaks and the indentation of the nested lists
 * are part of the Markdown.
 */
const everything = `# Offline edits

Open the same visit in **two tabs**, go offline, *edit the notes* in both, then ~~reconnect~~. The ==second tab wins== and the first edit is gone under \`visit:notes\`. [@Fern](mention://agent/fern) could [the queue](https://team.example/queue) keep one entry per tab? See [LRK-451](mention://issue/${richIssue.id}).

## What to keep

- The old queue format
  - readable for a year
- One entry per tab
  1. in order
  2. with its time

- [x] Reproduce with two tabs
- [ ] Tell people when edits merge

> Both tabs write to the same queue, so the later flush replaces the earlier one.

### Where

\`\`\`ts
export const merge = (held: Edit[], next: Edit) => [...held, next].toSorted(byTime)
\`\`\`

| Tab | Edits | Lost |
| --- | ----: | ---- |
| 1   |    12 | all  |
| 2   |     3 | none |

$$
t_{merge} = \\sum_{i=1}^{n} \\frac{e_i}{r}
$$

---

!file[sync-log.txt](https://team.example/uploads/sync-log.txt)

#### Next
現場のタブレットでも同じ症状が出ています。ログを添付しました。`

/** Adds the border that editors have in comment composers and forms. */
const Framed = ({ children }: { children: ReactNode }) => (
  <div className="flex min-h-24 flex-col rounded-lg border border-input bg-surface px-4 py-3 focus-within:outline-2 focus-within:outline-ring">
    {children}
  </div>
)

export function WrittenTexts() {
  const words = useWords()
  // Holds the last value that the small editor reported through onUpdate. The pre element prints
  // it unchanged, and a debounce of 0 keeps that output close behind the typing.
  const [text, setText] = useState('')
  return (
    <GalleryWorkspace>
      <div className="flex flex-wrap items-start gap-8">
        <article className="ml-9 w-168">
          <TitleEditor defaultValue={words.handTitle} className="mb-3 text-title-lg" />
          <ContentEditor defaultValue={everything} ariaLabel={words.preview} showBlockHandles />
        </article>
        <div className="flex w-96 flex-col gap-4">
          <TitleEditor placeholder={words.projectName} className="text-title" />
          <Framed>
            <ContentEditor
              placeholder={words.shouldKnow}
              ariaLabel={words.shouldKnow}
              enableSlashCommands
              slashCommandMode="blocks"
              debounceMs={0}
              onUpdate={setText}
            />
          </Framed>
          <pre className="text-caption whitespace-pre-wrap text-muted-foreground">{text}</pre>
          <div aria-disabled className="pointer-events-none opacity-50">
            <Framed>
              <ContentEditor defaultValue={words.handText} ariaLabel={words.handText} />
            </Framed>
          </div>
        </div>
        <Menus />
      </div>
    </GalleryWorkspace>
  )
}

/**
 * Stands in for the command that a menu runs on a choice. No editor is attached here, so choosing
 * an entry changes nothing.
 */
const nothing = () => {}

/** The menus that open at the caret while typing: mentions, blocks and slash commands. */
function Menus() {
  // The query client is read here and not in WrittenTexts, because a hook sees only the providers
  // above its own component: from here that includes any inside GalleryWorkspace. The empty query
  // and the two false flags ask for candidates without narrowing them to a name or hiding guests
  // and squads.
  const mentions = cachedMentions(useQueryClient(), '', { hideGuests: false, hideSquads: false })
  return (
    <div className="flex flex-wrap items-start gap-6">
      <MentionList items={mentions} query="" command={nothing} />
      <BlockInsertList items={BLOCK_MENU_ITEMS} query="" command={nothing} />
      <SlashCommandList items={BUILTIN_COMMANDS} query="" command={nothing} />
    </div>
  )
}
