import { createMemoryRouter } from 'react-router'
import { appRoutes } from './routes.tsx'

let router: ReturnType<typeof createMemoryRouter> | undefined

/** The window's one router. Only the tab coordinator moves it. */
export const getAppRouter = () => (router ??= createMemoryRouter(appRoutes, { initialEntries: ['/'] }))
