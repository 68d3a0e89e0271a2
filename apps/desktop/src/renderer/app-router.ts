import { createMemoryRouter } from 'react-router'
import { appRoutes } from './routes.tsx'

let router: ReturnType<typeof createMemoryRouter> | undefined

/** The window's only router. Don't navigate it directly: the tab coordinator keeps it on the active tab's URL. */
export const getAppRouter = () => (router ??= createMemoryRouter(appRoutes, { initialEntries: ['/'] }))
