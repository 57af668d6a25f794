/** Web pages open through `openWebPage` and are embedded with `WebFrame`, which decide what a page is trusted with. */
const message = 'Use openWebPage from @/qv-base/webPages, or <WebFrame> from @/components/page.'
const bypass = /qv-base\/pages\/webview(?:$|\/(?:$|webview|enIntroWebview|direct-back))|platform\/webview/

export default {
  meta: { type: 'problem', schema: [] },
  create(context) {
    const report = node => context.report({ node, message })
    const script = {
      Literal: node => typeof node.value === 'string' && bypass.test(node.value) && report(node),
      TemplateElement: node => bypass.test(node.value.raw) && report(node),
    }
    const template = { ...script, 'VElement[name="iframe"]': report }
    return context.sourceCode.parserServices?.defineTemplateBodyVisitor?.(template, script) ?? script
  },
}
