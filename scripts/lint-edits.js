/**
 * The HTTP client drops empty fields by default, so an old text would stay where people have emptied it. A request that
 * saves must therefore say which it wants.
 */
const message =
  'Set isFormatParams: false so that emptied fields reach the server (and leave out ids and dates that are not set), or true if no field can be emptied.'
const writes = /^(?:POST|PUT|PATCH|servicePost|servicePut)$/
const editing = /^(?:save|update|edit|submit|modify|rename|change|publish)(?![a-z])/
const editingUrl = /[/-](?:save|update|edit|submit|rename|publish)(?![a-z])/
const named = /^(?:VariableDeclarator|FunctionDeclaration|MethodDefinition|Property)$/

function functionName(node) {
  let at = node.parent
  while (at && !named.test(at.type)) at = at.parent
  return (at?.id ?? at?.key)?.name ?? ''
}

export default {
  meta: { type: 'problem', schema: [] },
  create: context => ({
    CallExpression(node) {
      const { callee, arguments: given } = node
      if (!writes.test(callee.name ?? callee.property?.name) || given[0]?.type !== 'ObjectExpression') return
      const { properties } = given[0]
      const find = name => properties.find(({ key }) => key?.name === name)
      if (find('isFormatParams') || !(find('params') || properties.some(({ key }) => !key))) return
      const url = find('url') ? context.sourceCode.getText(find('url')) : ''
      if (editing.test(functionName(node)) || editingUrl.test(url)) context.report({ node, message })
    },
  }),
}
