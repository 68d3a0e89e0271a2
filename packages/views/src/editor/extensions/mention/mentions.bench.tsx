import { setApiInstance, type ApiClient } from '@quorvel/core/api/client.ts'
import { userEvent } from 'vitest/browser'
import { showAmong } from '../../../issues/pickers/pickers.bench.tsx'
import { ContentEditor } from '../../content-editor.tsx'
import { typeAndMeasure } from '../../typing.bench.tsx'

/** Measures the milliseconds from each keystroke to the frame that shows its results. Runs inside a page. */
export async function measureMentions(people: number): Promise<{ opens: number[]; keys: number[] }> {
  const ready = Promise.withResolvers<void>()
  const { place, end } = await showAmong(people, <ContentEditor showBubbleMenu={false} onReady={ready.resolve} />)
  setApiInstance({
    getBaseUrl: () => location.origin,
    searchIssues: () => Promise.resolve({ issues: [] }),
    searchProjects: () => Promise.resolve({ projects: [] }),
  } as unknown as ApiClient)
  await ready.promise
  place.querySelector<HTMLElement>('.ProseMirror')!.focus()
  const [opens, keys]: [number[], number[]] = [[], []]
  for (let time = 0; time < 7; time += 1) {
    opens.push(...(await typeAndMeasure(1, '@')))
    if (!document.querySelector('[data-qv=editor-menu] [role=option]'))
      throw new Error('The menu does not show its rows')
    for (const letter of 'name 4') keys.push(...(await typeAndMeasure(1, letter)))
    await userEvent.keyboard('{Escape}{Enter}')
  }
  end()
  return { opens, keys }
}
