import { QueryClient, QueryClientProvider, useQuery } from '@tanstack/react-query'
import { Activity } from 'react'
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { KeepsData } from './keeps-data.tsx'

function Page() {
  const { data } = useQuery({ queryKey: ['settings'], queryFn: () => Promise.resolve('Larkwing') })
  return data === undefined ? 'Loading' : <input aria-label="Name" defaultValue={data} />
}

it('what was typed on a hidden page is still there after unused data was removed', async () => {
  const client = new QueryClient({ defaultOptions: { queries: { gcTime: 0, staleTime: Infinity } } })
  const tab = (isShown: boolean) => (
    <QueryClientProvider client={client}>
      <Activity mode={isShown ? 'visible' : 'hidden'}>
        <Page />
      </Activity>
      {!isShown && <KeepsData />}
    </QueryClientProvider>
  )
  const { rerender, unmount } = await render(tab(true))
  const name = page.getByRole('textbox')
  await name.click()
  await userEvent.keyboard('{End} Labs')
  await rerender(tab(false))
  client.setQueryData(['unused'], 'removed')
  await expect.poll(() => client.getQueryData(['unused'])).toBeUndefined()
  await rerender(tab(true))
  await expect.element(name).toHaveValue('Larkwing Labs')
  await unmount()
  await expect.poll(() => client.getQueryCache().getAll()).toEqual([])
})
