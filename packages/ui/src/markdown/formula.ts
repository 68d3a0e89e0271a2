/**
 * Matches a formula within a line, such as `$x^2$` or `$$x^2$$`. Excludes prices, variables and patterns, as in
 * "$5 to $10", "$HOME/$USER" and "^a$|^b$".
 */
export const formulaSource = String.raw`\$\$[^$]+\$\$|(?<![\w$)\]+.])\$(?![\s$@#])[^$\n]*(?<!\s)\$(?![\w$({@#])`

/** Returns what is between the dollar signs. */
export const expressionOf = (formula: string): string => formula.replace(/^\$\$?|\$\$?$/g, '')
