// placeholder: the names of the workspace, for the speech model to expect
export const VoiceWorkspaceWords = () => null
