import { MachinePage } from '../machine/machine-page.tsx'

export type { RuntimeDetailPageProps } from '../machine/machine-page.tsx'

export default MachinePage
