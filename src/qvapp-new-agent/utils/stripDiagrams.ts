const caption = /方案|图表|流程图|轨迹图|路径图|可视化/
const bareHeader =
  /^\s*(?:graph\s+(?:TD|TB|BT|LR|RL)\b|flowchart\s+\w|sequenceDiagram|classDiagram|stateDiagram)/i
/** An edge or a style rule that strayed out of its diagram. */
const strayLine = /^\s*(?:[A-Za-z]\w*[[({].*[\])}]\s*-->|classDef\s|linkStyle\s|subgraph\s)/
/** Reading a long reply line by line would take too long for every piece that it grows by. */
const mayNeedChanges = /mermaid|-->|<br|graph|flowchart|diagram|classDef|linkStyle/i
const lineBreak = /<br\s*\/?\s*>/gi

/** Removes the text diagrams that the app cannot draw, with their captions. */
export function stripDiagrams(text: string): string {
  if (!mayNeedChanges.test(text)) return text.replace(/\r\n?/g, '\n').replace(/\n{3,}/g, '\n\n')
  const kept: string[] = []
  let diagram: 'fenced' | 'bare' | undefined
  for (const line of text.split(/\r\n?|\n/)) {
    if (/^\s*```mermaid/i.test(line)) {
      if (caption.test(kept.at(-1) ?? '')) kept.pop()
      diagram = 'fenced'
    } else if (diagram) {
      if (line.trim() === (diagram === 'fenced' ? '```' : '')) diagram = undefined
    } else if (bareHeader.test(line)) diagram = 'bare'
    else if (!strayLine.test(line))
      kept.push(line.replace(lineBreak, /^\s*\|.*\|\s*$/.test(line) ? ' / ' : '\n'))
  }
  return kept.join('\n').replace(/\n{3,}/g, '\n\n')
}
