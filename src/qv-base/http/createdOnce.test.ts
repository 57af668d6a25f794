import { expect, it } from 'vitest'
import { createdOnce } from './createdOnce'

interface Note {
  id: number
  text: string
}
const noAnswer = { code: '-88' }

/** A server, and the list that a page has loaded from it. What happens to each request is said in advance. */
function setUp(
  stored: string[],
  happens: ('cut' | 'lost' | 'refused' | 'arrives')[],
  { isListed = true, mayRepeat = false } = {},
) {
  const notes: Note[] = stored.map((text, id) => ({ id, text }))
  const list = {
    data: isListed ? [...notes] : undefined,
    isReachable: true,
    refresh: async () => void (list.isReachable && (list.data = [...notes])),
  }
  async function send(text: string): Promise<unknown> {
    const what = happens.shift()
    if (what === 'refused') return { error: { code: '500' } }
    if (what !== 'cut') notes.push({ id: notes.length, text })
    if (what !== 'arrives') throw noAnswer
    return 'created'
  }
  const isOwn = (note: Note, text: string) => note.text === text
  const save = createdOnce({ send, list: () => list, isOwn, mayRepeat })
  return {
    list,
    send,
    isOwn,
    /** The texts that are stored after those taps, and which of the taps succeeded. */
    async tap(...texts: string[]) {
      const outcomes: boolean[] = []
      for (const text of texts)
        outcomes.push(
          await save(text).then(
            response => !(response as { error?: unknown } | undefined)?.error,
            () => false,
          ),
        )
      return [notes.map(note => note.text), outcomes]
    },
  }
}

it.each([
  ['never arrived, beside an older one alike', ['收到'], ['cut', 'arrives'], [false, true], ['收到', '收到']],
  ['lost its answer', ['收到'], ['lost'], [true], ['收到', '收到']],
  ['was refused', [], ['refused', 'arrives'], [false, true], ['收到']],
  ['was refused first, and then lost its answer', [], ['refused', 'lost'], [false, true], ['收到']],
] as const)('stores a record once whose request %s', async (_, stored, happens, outcomes, result) => {
  const { tap } = setUp([...stored], [...happens])
  expect(await tap(...outcomes.map(() => '收到'))).toEqual([result, outcomes])
})

it('looks again at the next tap when nothing could be looked up at first', async () => {
  const { tap, list } = setUp([], ['lost', 'arrives'])
  list.isReachable = false
  expect(await tap('收到')).toEqual([['收到'], [false]])
  list.isReachable = true
  expect(await tap('收到')).toEqual([['收到'], [true]])
})

it.each([
  ['finds a record that the list has shown meanwhile', false, ['收到']],
  ['sends the same words again once the first are on show', true, ['收到', '收到']],
])('%s', async (_, mayRepeat, result) => {
  const { tap, list } = setUp([], ['lost', 'arrives'], { mayRepeat })
  list.isReachable = false
  await tap('收到')
  list.isReachable = true
  await list.refresh()
  expect(await tap('收到')).toEqual([result, [true]])
})

it('takes nothing for the new record without a list from before', async () => {
  expect(await setUp(['收到'], ['cut', 'arrives'], { isListed: false }).tap('收到', '收到')).toEqual([
    ['收到', '收到'],
    [false, true],
  ])
  // The list on show lacks what was created since.
  expect(await setUp([], ['arrives', 'cut', 'arrives']).tap('收到', '收到', '收到')).toEqual([
    ['收到', '收到'],
    [true, false, true],
  ])
  const { send, isOwn } = setUp([], ['cut'])
  const rows = {
    list: [] as Note[],
    isCompleted: false,
    refresh: async () => (rows.list = [{ id: 1, text: '收到' }]),
  }
  await expect(createdOnce({ send, list: () => rows, isOwn })('收到')).rejects.toBe(noAnswer)
})

it('brings the found record up to date when the form has changed, however often that takes', async () => {
  const { send, list, isOwn } = setUp([], ['lost', 'arrives'])
  const happens = [noAnswer, { error: { code: '500' } }, 'changed']
  const update = async (note: Note, text: string) => {
    const what = happens.shift()
    if (what === noAnswer) throw noAnswer
    return what === 'changed' ? `${note.text} -> ${text}` : (what as string)
  }
  const save = createdOnce({ send, list: () => list, isOwn, update })
  await expect(save('收到')).rejects.toBe(noAnswer)
  await save('收到了')
  expect(await save('收到了')).toBe('收到 -> 收到了')
  // The next record is a new one.
  expect(await save('收到')).toBe('created')
})

it('sends a form that has changed in a field that the list does not show', async () => {
  const { send, list, isOwn } = setUp([], ['lost', 'arrives'])
  const save = createdOnce({ send: (text: string, _region: string) => send(text), list: () => list, isOwn })
  list.isReachable = false
  await expect(save('收到', '杭州')).rejects.toBe(noAnswer)
  list.isReachable = true
  expect(await save('收到', '宁波')).toBe('created')
})
