export { PluginsTab as default } from '../../plugins/settings/plugins-tab.tsx'
