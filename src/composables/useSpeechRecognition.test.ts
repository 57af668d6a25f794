import { expect, it } from 'vitest'
import { utterance } from './useSpeechRecognition'

it.each([
  ['~你好', '你好'],
  ['你好 ~世界', '你好世界'],
  ['你好 世界', '你好世界'],
  ['~你 ~你好 你好 ~世', '你好世'],
  ['', ''],
])('hears "%s" as "%s" (~: not final yet)', (heard, text) => {
  const pieces = utterance()
  for (const piece of heard.split(' '))
    if (piece.startsWith('~')) pieces.hearPart(piece.slice(1))
    else pieces.hearFinal(piece)
  expect(pieces.text()).toBe(text)
})
