import { ManualCreateAgentPage } from '../create/form/manual-create-agent-page.tsx'

export default ManualCreateAgentPage
