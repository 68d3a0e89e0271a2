import { ChooseRuntimePage } from '../create/runtime/choose-runtime-page.tsx'

export default ChooseRuntimePage
