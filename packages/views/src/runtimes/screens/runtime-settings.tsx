import { RuntimeSettingsPage } from '../detail/runtime-settings-page.tsx'

export default RuntimeSettingsPage
