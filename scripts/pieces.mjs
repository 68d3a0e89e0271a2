/**
 * Names the shared piece where somebody writes its work by hand. `docs/add-a-feature.md` lists all pieces.
 * @param {any} context @returns {Record<string, (node: any) => void>}
 */
export function create(context) {
  const file = context.filename.replaceAll('\\', '/')
  const report = (/** @type {any} */ node, /** @type {string} */ message) => context.report({ node, message })
  return {
    CallExpression(node) {
      const { callee, arguments: given } = node
      const isErrorToast = callee.object?.name === 'toast' && callee.property?.name === 'error'
      if (isErrorToast && given.length === 1 && given[0].callee?.name === 'failureText')
        report(node, 'Use useReportedChange, which runs a change and shows its failure, or useFailureToast in a catch.')
    },
    ImportDeclaration(node) {
      // The second one has an answer for each button.
      const isAllowed = /\/(modals\/confirm|sign-in-link-dialog)\.tsx$/.test(file)
      if (node.source.value === '@quorvel/ui/components/confirm-content.tsx' && !isAllowed)
        report(node, 'Use Confirm from packages/views/src/modals: it waits for the action and shows its failure.')
    },
    Identifier(node) {
      if (node.name === 'useIsMounted')
        report(
          node,
          'Navigation already belongs to the page that started it. `isPageOpen` of useNavigationActions tells whether the user still sees it.',
        )
    },
  }
}
