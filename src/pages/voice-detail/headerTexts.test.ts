/*
 * Checks the texts around a recording: its name, kind and length, the rows of its settings, and
 * the titles and kinds of its files. The functions take plain values, so tables of input and
 * expected text suffice.
 */
import { expect, it } from 'vitest'
import { recordingKind } from '@/utils/voiceDetailRoute'
import { fileKindOf, fileNameIn, fileTitle } from './fileKind'
import { recordingLength, recordingName } from './recordingTitle'
import { settingsRows } from './settingsRows'

const user = { userInfo: { name: '许诺' } }

// A name to show comes first; without one the user's name is joined with a word for the kind.
// Kinds 6 and 7 share that word, though they are called differently.
it.each([
  [{ ...user, audioShowName: '三房怎么讲' }, '2', '三房怎么讲', '客户复盘'],
  [user, '2', '许诺的盘客笔记', '客户复盘'],
  [user, '6', '许诺的跟进笔记', '客户跟进'],
  [user, '7', '许诺的跟进笔记', '销售复盘'],
  [user, '1', '许诺的客户笔记', '客户面谈'],
  [{ audioName: 'a.mp3' }, '3', 'a.mp3', '客户面谈'],
  [{}, undefined, '客户笔记', '客户面谈'],
])('%o of kind %s is called %s', (info, type, name, kind) => {
  expect(recordingName(info, type)).toBe(name)
  expect(recordingKind(type)).toBe(kind)
})

// 3,725 s are 3,600 + 120 + 5. Parts that are zero are left out, except when nothing else remains.
it.each([
  [3_725_000, '1小时2分5秒'],
  [3_600_000, '1小时'],
  [3_605_000, '1小时5秒'],
  [120_000, '2分'],
  [61_000, '1分1秒'],
  [0, '0秒'],
])('%i ms read %s', (ms, text) => expect(recordingLength(ms)).toBe(text))

it('lists what is known of a recording', () => {
  const types = (...rows: Parameters<typeof settingsRows>) =>
    settingsRows(...rows).map(({ type, value }) => `${type} ${value}`)
  expect(types({ audioRate: 1.5, userInfo: {} }, true)).toEqual(['speed 1.5x', 'belong -', 'create -'])
  // A speaker without a user name appears under the role.
  expect(
    types({ talkRatio: [{ role: '客户' }, { role: 'a', userName: '许诺' }] }, false, ['speaker']),
  ).toEqual(['speaker 客户、许诺'])
  // The hidden row stays in the list and is only marked.
  expect(settingsRows({ audioRate: 1 }, false, ['speed'], true)[0].hidden).toBe(true)
})

// The name is tried before the address, and case does not matter. The query is cut off first, so
// `1.png` does not count, nor does the dot in the folder `a.b`. What has no known extension is a
// document.
it.each([
  [{ url: 'https://x.net/a/%E6%88%B7%E5%9E%8B.PDF?sign=1.png' }, 'doc'],
  [{ name: '图.JPG', url: 'https://x.net/1' }, 'picture'],
  [{ url: 'https://x.net/a.b/film' }, 'doc'],
  [{ name: 'a.mp4' }, 'video'],
  [{ name: null, url: null }, 'doc'],
  [null, 'doc'],
])('%o is a %s', (file, kind) => expect(fileKindOf(file)).toBe(kind))

it('shortens long file names in the middle', () => {
  expect(fileNameIn('https://x.net/a/%E6%88%B7%E5%9E%8B.pdf?x=1')).toBe('户型.pdf')
  // Of 25 characters the first ten and the last ten stay.
  expect(fileTitle('0123456789abcdefghijklmno')).toBe('0123456789...fghijklmno')
  // Exactly 20 characters after trimming, the longest name that is kept whole.
  expect(fileTitle(' 01234567890123456789 ')).toBe('01234567890123456789')
  expect(fileTitle(' ')).toBe('文件')
})
