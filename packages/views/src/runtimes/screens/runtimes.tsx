import { RuntimesPage } from '../overview/runtimes-page.tsx'

export default RuntimesPage
