export { McpTab as default } from '../../tool-servers/settings/mcp-tab.tsx'
