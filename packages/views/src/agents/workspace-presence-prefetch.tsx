// placeholder: who is online and what they work on, loaded before anybody asks
export const WorkspacePresencePrefetch = () => null
