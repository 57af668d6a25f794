// @vitest-environment node
/** What colleagues find of a recording, and what its consultant learns of their comments. */
import { expect, it } from 'vitest'
import { answerTo } from '#backend/records/assistants/answers'
import { backendOf } from '#backend/testing/ask'
import { world } from '#backend/world'
import { chats } from '#backend/world/chats'
import search from '../workbench/search'
import comments from './comments'

const { ask, as } = backendOf(comments, search)
/**
 * The manager hears the whole project; the consultant owns the recording that the last test
 * comments on.
 */
const [manager, consultant] = [as('9002'), as('9015')]

it('finds recordings by what is said in them, not by the part of the talk that they missed', async () => {
  const path = `GET /vorane-audio/app/note/search-text?page=1&size=200&searchKey=${encodeURIComponent('审批')}`
  const { content } = (await ask(path, undefined, manager)).data
  // Without this, an empty result would pass the next check.
  expect(content.length).toBeGreaterThan(0)
  // A hit must bring the lines in which the word was said. Comparing with an empty list shows the
  // offending hits when the test fails.
  expect(content.filter(({ textList }: { textList: unknown[] }) => !textList.length)).toEqual([])
})

it('quotes in a summary only what its recording holds, at its moment there', () => {
  // Finds each quote with its moment, then the lines that contain it and how many seconds they are
  // off. For （2:05） the moment is 125 s; a line that begins at 126400 ms gives 126 - 125 = 1,
  // which is near enough.
  const quotes = world.recordings.ofEstate('1101').flatMap(recording =>
    [...world.summaries.partText(recording.id, 'reception').matchAll(/“(.+)”（(\d+):(\d+)）/g)].map(
      ([, quote, minutes, seconds]) => ({
        quote,
        isPart: Boolean(recording.cutFrom),
        said: world.recordings
          .lines(recording)
          .filter(({ text }) => text.includes(quote))
          .map(({ beginTime }) => Math.floor(beginTime / 1000) - (Number(minutes) * 60 + Number(seconds))),
      }),
    ),
  )
  // Makes sure that recordings cut from a longer one are among those checked, as their times could
  // be shifted.
  expect(quotes.some(({ isPart }) => isPart)).toBe(true)
  // A quote that no line contains has an empty list, so it fails here just like one at the wrong
  // moment.
  expect(quotes.filter(({ said }) => !said.some(seconds => Math.abs(seconds) < 2))).toEqual([])
})

it('shows a manager the latest recorded receptions, though later visitors were not recorded', () => {
  const answer = answerTo({ question: '昨天的接待情况', userId: '9002', estateId: '1101' })
  // Each block holds its JSON on one line. The recordings come first and the visits second.
  const [recordings, visits] = [...answer.matchAll(/```hlv-inner-chain\n(.*)\n/g)].map(
    ([, json]) => JSON.parse(json).data,
  )
  expect([recordings.length, visits.length]).toEqual([3, 3])
})

it('tells the consultant and the mentioned colleagues of a comment, but not its author', async () => {
  const recording = world.recordings.ofEstate('1101').find(one => one.userId === '9015' && one.vorId)!
  const { text, beginTime } = world.recordings.lines(recording)[2]
  // Takes the last message of the first conversation in the person's list.
  const newest = (userId: string) =>
    chats.conversationsOf(world.people.get(userId).accId)[0]?.lastMessage?.messageForShow
  const comment = (startTime: number, toUserId: string, user: Record<string, string>) =>
    ask(
      'POST /template-center/app/v2/audio/commentary',
      {
        audioType: 1,
        commentaryText: { audioId: recording.id, type: 2, text, startTime },
        commentaryInfo: { text: '这里先问预算', toUserId },
      },
      user,
    )
  // Read before the comment, to prove afterwards that its author received nothing new.
  const before = newest('9002')
  expect(await comment(beginTime, '9016', manager)).toMatchObject({ code: '0' })
  expect(['9015', '9016', '9002'].map(newest)).toEqual(['沈岚评论了你的录音', '沈岚在评论中提到了你', before])
  // Now the owner of the recording writes and mentions the manager: the owner's newest message
  // stays the earlier one, and only the manager gets another.
  await comment(beginTime, '9002', consultant)
  expect(['9015', '9002'].map(newest)).toEqual(['沈岚评论了你的录音', '宋清和在评论中提到了你'])
})
