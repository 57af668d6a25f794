/*
 * Keeps one `Square` of quotes per estate and turns quotes into the records that the API returns.
 * `squareOf` creates a square on first use, filling it with sample quotes when the estate has
 * sources, and later returns the same object for callers to change. New quotes enter through
 * `addQuote`, either singly or from `extractQuotes`, and `quoteRecord` removes the internal fields
 * on the way out.
 */
import type { GoldenQuote } from '@/qvapp-aicard/goldenScript/api/goldenQuotes'
import { keep } from '#backend/server/kept'
import type { Call } from '#backend/server/service'
import { people } from '#backend/world/people'
import { salesLines } from '#backend/world/salesLines'

export interface Quote extends GoldenQuote {
  content: string
  /**
   * 1 is the status shown to all users, 0 the default of a new quote, and -1 marks a deleted one.
   */
  status: number
  isOfToday: boolean
  /** Like status by user id. */
  ratings: Map<string, number>
}
export interface Square {
  sourceIds: string[]
  /** When the first quotes are ready, in ms. */
  readyAt: number
  quotes: Quote[]
}

export const anyCode = '-1'
/** The type of the quotes that managers write themselves. */
export const ownType = '3'
export const types: Record<string, string> = {
  [anyCode]: '全部',
  1: '异议应对',
  2: '价值传递',
  [ownType]: '自定义',
}
export const scenes: Record<string, string> = {
  [anyCode]: '全部场景',
  1: '区位配套',
  2: '产品讲解',
  3: '价格谈判',
  4: '邀约跟进',
}
/**
 * The first matching row wins, so the order matters: a line with both 价 and 地铁 gets scene 3, not
 * 1. A line that matches no row falls to scene 4.
 */
const sceneWords: [string, RegExp][] = [
  ['3', /万|价|优惠|首付|贷款|定金/],
  ['1', /地铁|公园|商业|学校|学区|医院/],
  ['2', /户型|房间|朝南|阳台|装|三房|卧|玻璃/],
]

export function addQuote(square: Square, given: Partial<Quote> & Pick<Quote, 'content' | 'userId'>) {
  // The id follows from the array length, 490001 for the first quote, so quotes must never be
  // removed from the array or ids would repeat. `given` is spread last to let callers override the
  // defaults.
  const quote: Quote = {
    id: String(490001 + square.quotes.length),
    status: 0,
    isOfToday: true,
    ratings: new Map(),
    ...given,
  }
  square.quotes.push(quote)
  return quote
}

/** Extracts quotes from the sample talks, in the names of the source consultants. */
export function extractQuotes(square: Square) {
  return salesLines.map(({ text, question, talk }, at) =>
    addQuote(square, {
      content: text,
      customerOriginal: question,
      useScene: talk,
      goldenType: /贵|担心|怕|不|吗/.test(question) ? '1' : '2',
      goldenScene: sceneWords.find(([, words]) => words.test(text))?.[0] ?? '4',
      userId: square.sourceIds[at % square.sourceIds.length],
    }),
  )
}

const squares = keep('golden squares', () => new Map<string, Square>())

/** Only the main project has sources from the start. */
export function squareOf({ session: { estateId } }: Call): Square {
  const known = squares.get(estateId)
  if (known) return known
  const square: Square = {
    sourceIds: estateId === '1101' ? ['9001', '9011', '9012'] : [],
    readyAt: 0,
    quotes: [],
  }
  squares.set(estateId, square)
  if (!square.sourceIds.length) return square
  const raters = people.consultants(estateId)
  // Statuses repeat every five quotes, so those at 1, 3, 6 and 8 are listed and get ratings. The
  // quote at 6 skips the first two raters and takes up to four. A rating is 0 only for user 9001
  // on a position divisible by 3.
  extractQuotes(square).forEach((quote, at) => {
    Object.assign(quote, {
      status: [0, 1, 2, 1, 0][at % 5],
      isOfToday: at % 10 === 0,
      goldenRemark: at % 10 === 1 ? '例会推荐' : '',
    })
    if (quote.status === 1)
      for (const { id } of raters.slice(at % 4, 6)) quote.ratings.set(id, at % 3 || id !== '9001' ? 1 : 0)
  })
  // The quote at 3 takes its raters from position 3 on, so the first consultant has no rating
  // there until this line. The loop over a slice does nothing when there are no consultants.
  for (const { id } of raters.slice(0, 1)) square.quotes[3].ratings.set(id, 1)
  addQuote(square, {
    content: '房子可以慢慢比，好楼层不等人。您先把最中意的两套告诉我，有人问起我第一时间通知您。',
    userId: '9002',
    goldenType: ownType,
    goldenScene: '4',
    status: 1,
    isOfToday: false,
  })
  return square
}

export function quoteRecord({
  status: _status,
  isOfToday: _isOfToday,
  ratings,
  ...quote
}: Quote): GoldenQuote {
  const author = people.find(quote.userId)
  // Ratings other than 1 and 0 count on neither side, so a stored -1 works as a withdrawn rating.
  const count = (rating: number) => [...ratings.values()].filter(given => given === rating).length
  return {
    ...quote,
    goldenTypeName: types[quote.goldenType!],
    goldenSceneName: scenes[quote.goldenScene!],
    userName: author?.name,
    userAvatarUrl: author?.avatar.url,
    likeNumber: count(1),
    dislikeNumber: count(0),
  }
}
