/*
 * Deletes the first of two namesakes from the text, picks the second, and expects the ids '3' and
 * '2' without the '1' that bears the same name.
 */
import { expect, it } from 'vitest'
import { useRemarkEditor } from './useRemarkEditor'

const first = { userId: '1', userName: '方小满' }
const second = { userId: '2', userName: '方小满' }
const other = { userId: '3', userName: '许诺' }

it('notifies only the namesake who was picked last, when the first one was deleted again', () => {
  const editor = useRemarkEditor(() => '7')
  editor.mention([first, other])
  editor.typed('@许诺 @')
  editor.mention([second])
  editor.typed(`${editor.text.value}再听一遍`)
  expect(editor.read()).toEqual({ toUserIds: ['3', '2'], text: '再听一遍' })
})
