export { CustomArgsTab } from './custom-args-tab.tsx'
export { EnvTab } from './env-tab.tsx'
export { McpConfigTab } from './mcp-config-tab.tsx'
export { SkillsTab } from './skills-tab.tsx'
