/*
 * Checks which text `messageOf` shows for a failure: the first of `msg`, `data.msg`,
 * `data.message` and `message` that `failureText` lets through, or an empty string when none is
 * left.
 */
import { expect, it } from 'vitest'
import { asFileError } from '@/platform/files/database'
import { messageOf } from './uploading'

it.each([
  [{ msg: '录音已提交', data: { msg: '请勿重复操作' } }, '录音已提交'],
  [{ msg: 'Read timed out', data: { msg: '录音服务维护中' } }, '录音服务维护中'],
  [
    { msg: '', data: { message: 'java.lang.NullPointerException' }, message: '录音服务维护中' },
    '录音服务维护中',
  ],
  [new TypeError('takes is undefined'), ''],
  [asFileError(new DOMException('The transaction was aborted', 'AbortError')), '文件读写失败'],
  [undefined, ''],
])('shows the first text for users in %o: "%s"', (thrown, text) => {
  expect(messageOf(thrown)).toBe(text)
})
