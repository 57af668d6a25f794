/*
 * Checks the small helpers behind the content pages: share labels and links, the card and its
 * modules, the day poster, viewing rooms, tab memory and the follow-up form. Nearly all are called
 * directly with plain values and compared with their results. The poster is the exception with a
 * recording pen, and the tab memory with lists whose clearing is counted.
 */
import { describe, expect, it, vi } from 'vitest'
import { miniProgramPath, shareLabel } from '../../util/contentShare'
import { cardShareProps, deleteTypeOf } from './aiCard/cardPages'
import { moduleProblem, newModule, readCard, withModule } from './aiCard/modules'
import { drawBuilding } from './dayShare/poster'
import { followProblem } from './followEdit/followForm'
import { audienceLink, presenterLink, readRoom } from './microSand/sandTables'
import { createTabMemory } from './myContent/tabMemory'

// No shares means no count. The number is written out up to and including 10000; from 10001 it is
// given in units of 万 with one decimal, so 12345 reads 1.2.
it.each([
  [0, '去推广'],
  [10000, '去推广(10000)'],
  [10001, '去推广(1.0万)'],
  [12345, '去推广(1.2万)'],
])('labels %i shares', (count, label) => expect(shareLabel('去推广', count)).toBe(label))

// Everything after the first question mark is carried over, so a second one survives. A link
// without a query still leaves "p?" followed by the added parameters.
it.each([
  ['https://a.cn/c?id=1?x', true, 'p?id=1?x&sourceType=card&appId=9'],
  ['https://a.cn/c', false, 'p?&sourceType=cme&appId=9'],
])('makes the mini program’s path of %s', (link, isCard, path) =>
  expect(miniProgramPath({ contentPath: 'p', appid: '9' }, link, isCard)).toBe(path),
)

// A description with its own link and picture is used as it is. With neither, or with no
// description, the consultant's code becomes the picture, to be shared or saved.
it.each([
  [
    { shareUrl: 'https://a.cn', imageUrl: 'face' },
    { shareUrl: 'https://a.cn', imageUrl: 'face' },
  ],
  [{ title: '名片' }, { imageUrl: 'code', shareOptions: { shareImg: true, saveImg: true } }],
  [null, { imageUrl: 'code', shareOptions: { shareImg: true, saveImg: true } }],
])('shares the card that the server describes as %j', (program, props) =>
  expect(cardShareProps(program, { saleQrCode: 'code' })).toMatchObject(props),
)

it('lays the footer out below a 720 × 1280 picture, with the code on top', () => {
  const calls: unknown[][] = []
  // Any property read from this pen is a function that records its name and arguments, so the
  // drawing can be checked without a canvas.
  const pen = new Proxy(
    {},
    {
      get:
        (_, name) =>
        (...args: unknown[]) =>
          calls.push([name, ...args]),
    },
  )
  // The picture is drawn at half its size, 360 × 640, so the footer starts at y = 640.
  const pictures = { background: { naturalWidth: 720, naturalHeight: 1280 }, avatar: 'avatar', qr: 'qr' }
  drawBuilding(pen as never, { bgUrl: '', saleName: '程野', qrTxt: '长按', hasDisc: true }, pictures as never)
  // The order matters as well as the places, because later drawing covers earlier. The code comes
  // last: it spans y from 618 to 714 and so overlaps the lower 22 units of the picture.
  expect(calls.filter(([name]) => ['drawImage', 'fillRect', 'fillText'].includes(name as string))).toEqual([
    ['drawImage', pictures.background, 0, 0, 360, 640],
    ['fillRect', 0, 640, 360, 112],
    ['drawImage', 'avatar', 16, 656, 52, 52],
    ['fillText', '程野', 76, 678],
    ['fillText', '', 76, 699],
    ['fillText', '长按', 87, 732],
    ['drawImage', 'qr', 250, 618, 96, 96],
  ])
  // The disc shares its centre with the code: 250 + 96 / 2 = 298 and 618 + 96 / 2 = 666.
  expect(calls).toContainEqual(['arc', 298, 666, 50, 0, 2 * Math.PI])
})

describe('a viewing room', () => {
  // The two empty results differ: undefined means the message is not about a room, null means it
  // is but carries no usable data.
  it.each([
    [null, undefined],
    [{ event: 'other', data: {} }, undefined],
    [{ event: 'shareGuideRoom' }, null],
    [{ event: 'shareGuideRoom', data: 'x' }, null],
  ])('is not read from %j', (message, room) => expect(readRoom(message)).toBe(room))

  it('cannot add parameters to a link', () => {
    // The id tries to smuggle in a second identity, and the title is not text. Encoding keeps the
    // first a single value, and the second is read as an empty title.
    const room = readRoom({ event: 'shareGuideRoom', data: { roomId: '1&identity=presenter', title: {} } })!
    expect(room.title).toBe('')
    expect(audienceLink('u?a=1', room.roomId)).toBe(
      'u?a=1&identity=audience&boxPlatform=web&roomId=1%26identity%3Dpresenter',
    )
    expect(presenterLink('u?a=1', '')).not.toContain('roomId')
  })
})

describe('the card', () => {
  // A module that passes every check, so each row below breaks it in one way only.
  const article = { ...newModule('article'), modeTitle: '简介', content: '正文' }
  it.each([
    [{ modeTitle: ' ' }, '请输入模块名称'],
    [{ content: '' }, '请输入内容'],
    [{ modeType: 'video' as const }, '请添加素材'],
    [{}, undefined],
  ])('checks a module with %j', (change, problem) =>
    expect(moduleProblem({ ...article, ...change })).toBe(problem),
  )

  // The edited module takes the place at activeIndex, and its neighbour stays the same.
  it('replaces an edited module in place', () => {
    const attach = [newModule('image'), newModule('video')]
    expect(withModule({ attach, type: 'edit', activeIndex: 0, modeType: 'image' }, article)).toEqual([
      article,
      attach[1],
    ])
  })

  // Stored text that holds no list, or a list with nothing but null in it, must still read as an
  // empty list.
  it.each(['', 'null', '[null]'])('has no modules when "%s" is stored', attach =>
    expect(readCard({ attach }).attach).toEqual([]),
  )

  // The number sent for deletion depends on both the kind and the stored type: an image gives 0
  // for type 2 but 1 for type 1, whereas a video of type 1 gives 0.
  it.each([
    ['image', 2, 0],
    ['image', 1, 1],
    ['video', 1, 0],
    ['sand', 2, 1],
  ] as const)('deletes a %s of type %i as %i', (kind, attachType, type) =>
    expect(deleteTypeOf(kind, { id: 1, attachType })).toBe(type),
  )
})

it('clears the first of four long tabs that were left', () => {
  // Only the lengths matter here. The second list has 100 rows, just too few to count as long; the
  // others have 101.
  const lists = [101, 100, 101, 101, 101].map(length => ({
    dataList: Array(length),
    loadData() {},
    clear: vi.fn(),
  }))
  const leave = createTabMemory(index => lists[index])
  // Tabs 0, 2, 3 and 4 are the long ones. Leaving 4 makes them four, and 0 is cleared although it
  // was left a second time after 2, so the order of first leaving decides.
  for (const index of [0, 1, 2, 0, 3, 4]) leave(index)
  expect(lists.map(list => list.clear.mock.calls.length)).toEqual([1, 0, 0, 0, 0])
})

// Problems are reported in order: the way of contact, the level, then the content. A level of "0"
// counts as chosen, and content made of spaces counts as missing.
it.each([
  [{ followContent: '' }, '请选择跟进方式'],
  [{ followType: 21, followContent: '' }, '请选择意向级别'],
  [{ followType: 21, intentLevel: '0', followContent: '  ' }, '请输入跟进内容'],
  [{ followType: 21, intentLevel: '0', followContent: '已联系' }, undefined],
])('checks the follow-up %j', (form, problem) =>
  expect(followProblem({ ...form, nextFollow: '' })).toBe(problem),
)
