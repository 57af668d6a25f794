/*
 * Checks the heading and the time line of a recording's card for three sets of fields.
 */
import { expect, it } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import RecordingFileCard from './RecordingFileCard.vue'

const createTime = '2024-03-05 09:27:00'
const span = { startTime: createTime, endTime: '2024-03-05 10:05:00' }

// A name of its own comes first, then the user's name, then the general title. A span within one
// day writes its date once.
it.each([
  [{ createTime, audioName: '林晓的接待' }, '林晓的接待', '2024/03/05 09:27'],
  [{ createTime, audioName: null }, '客户笔记', '2024/03/05 09:27'],
  [{ createTime, ...span, userName: '许诺' }, '许诺的客户笔记', '2024年3月5日 09:27-10:05'],
])('names %j "%s" and dates it "%s"', (fields, title, time) => {
  const { root } = mount(RecordingFileCard, { item: { id: '1', ...fields } })
  const texts = ['.heading', '.times > span'].map(place => root.querySelector(place)?.textContent?.trim())
  expect(texts).toEqual([title, time])
})
