/** Web pages open through `openWebPage` and are embedded with `WebFrame`, which decide what a page is trusted with. */
const message = 'Use openWebPage from @/qv-base/webPages, or <WebFrame> from @/components/page.'
const bypass = /qv-base\/pages\/webview(?:$|\/(?:$|webview|enIntroWebview|direct-back))|platform\/webview/
/** Calls and assignments by which a script opens an address itself. */
const opening = /^(?:window\.open|(?:window\.)?location(?:\.(?:href|assign|replace))?)$/
const rootOf = node => (node.object ? rootOf(node.object) : node)

export default {
  meta: { type: 'problem', schema: [] },
  create(context) {
    const report = node => context.report({ node, message })
    const { sourceCode } = context
    const reportOpening = node =>
      opening.test(sourceCode.getText(node)) && sourceCode.isGlobalReference(rootOf(node)) && report(node)
    const script = {
      CallExpression: ({ callee }) => reportOpening(callee),
      AssignmentExpression: ({ left }) => reportOpening(left),
      Literal: node => typeof node.value === 'string' && bypass.test(node.value) && report(node),
      TemplateElement: node => bypass.test(node.value.raw) && report(node),
    }
    const template = { ...script, 'VElement[name="iframe"]': report }
    return sourceCode.parserServices?.defineTemplateBodyVisitor?.(template, script) ?? script
  },
}
