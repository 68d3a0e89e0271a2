// placeholder: dictation

/** The process that turns speech into text, away from the windows. */
process.exitCode = 0
