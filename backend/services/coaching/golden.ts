/*
 * Answers the app's requests about sales quotes, working on the quote set (`Square`) that
 * `squareOf` holds for the estate in the caller's session. Reads of listed quotes and personal
 * ratings take the square directly, while changes to the shared set first pass `managedSquare`,
 * which refuses callers who don't manage the estate. `listed` is the filter shared by the paged
 * list, the count of self-written quotes and the bulk change. The handlers alter the quotes in
 * place, so the next request sees the result at once.
 */
import { type Call, defineService, paged, refuse } from '#backend/server/service'
import { people } from '#backend/world/people'
import {
  addQuote,
  anyCode,
  extractQuotes,
  ownType,
  type Quote,
  quoteRecord,
  scenes,
  squareOf,
  types,
} from './goldenStore'

const generationMs = 5000

/**
 * Each code maps to a label for the menu and a function for the rewrite, so both endpoints stay in
 * step when an entry is added. Code 1 cuts at punctuation, drops empty pieces and keeps two
 * clauses: "A，B。C？" becomes "A，B。".
 */
const commands: Record<string, [name: string, rewrite: (text: string) => string]> = {
  0: ['扩写', text => `${text}您要是方便，我现在就带您实地看一看，自己感受过心里才踏实。`],
  1: [
    '缩写',
    text =>
      `${text
        .split(/[，。？！]/)
        .filter(Boolean)
        .slice(0, 2)
        .join('，')}。`,
  ],
  2: ['更亲切', text => `您的心情我特别理解。${text}`],
  3: ['更专业', text => `我给您客观分析一下：${text}`],
  4: ['促成交', text => `${text}合适的房源不多，建议今天先把意向定下来。`],
}

const manages = ({ user, session }: Call) => people.manages(user, session.estateId)
const managedSquare = (call: Call) => (manages(call) ? squareOf(call) : refuse('403', '暂无权限'))
/**
 * The sort is needed because `Object.entries` lists keys such as '1' and '2' first and '-1' after
 * them, although the "all" choice must lead. The sort is stable, so the other codes keep their
 * ascending order.
 */
const choices = (names: Record<string, string>) =>
  Object.entries(names)
    .map(([code, codeName]) => ({ code, codeName }))
    .sort((a, b) => Number(b.code === anyCode) - Number(a.code === anyCode))
/**
 * An empty filter or `anyCode` matches everything, even a quote without a code; any other filter
 * needs an exact match.
 */
const fits = (wanted: unknown, code?: string) => !wanted || wanted === anyCode || wanted === code

function listed(
  call: Call,
  { type, scene, status, rating }: { type?: string; scene?: string; status?: number; rating?: number },
) {
  // Without a status, the list holds quotes with status 1 and compares the caller's own rating. A
  // missing rating counts as -1 on both sides, so a request without `rating` gets just the quotes
  // this user has not rated, and `rating` 0 gets those they disliked.
  const isWanted = (quote: Quote) =>
    status === undefined
      ? quote.status === 1 && (quote.ratings.get(call.user.id) ?? -1) === (rating ?? -1)
      : quote.status === status
  // Quotes with status 1 are open to everybody; asking for another status needs a manager.
  const { quotes } = status === undefined || status === 1 ? squareOf(call) : managedSquare(call)
  return quotes.filter(
    quote => fits(type, quote.goldenType) && fits(scene, quote.goldenScene) && isWanted(quote),
  )
}
const named = (quotes: Quote[], { body }: Call) => quotes.filter(({ id }) => body.goldenIds?.includes(id))

export default defineService({
  'POST /vorane-audio/app/rhetoric/goldenQuotes/getSourceConfig': call =>
    squareOf(call).sourceIds.length ? { sourceConfigId: `49${call.session.estateId}` } : {},
  'GET /vorane-audio/app/rhetoric/goldenQuotes/getAnalysisStatusByEstate': call =>
    Date.now() < squareOf(call).readyAt ? 'RUN' : 'FINISH',
  'GET /vorane-audio/app/rhetoric/goldenQuotes/getTabConfig': () => ({
    typeList: choices(types),
    sceneList: choices(scenes),
  }),
  'GET /vorane-audio/app/rhetoric/goldenQuotes/getTodayUpdateTotal': call =>
    squareOf(call).quotes.filter(quote => quote.isOfToday).length,
  'GET /vorane-audio/app/rhetoric/goldenQuotes/getDefinedGoldenTotal': call =>
    listed(call, { type: ownType, status: 1 }).length,
  'POST /vorane-audio/app/rhetoric/goldenQuotes/page': call => {
    const {
      goldenType: type,
      goldenScene: scene,
      goldenStatus: status,
      likeStatus: rating,
      page,
      pageSize: size,
    } = call.body
    return paged(listed(call, { type, scene, status, rating }).map(quoteRecord), { page, size })
  },
  'POST /vorane-audio/app/rhetoric/goldenQuotes/updateStatus': call =>
    named(managedSquare(call).quotes, call).forEach(quote => (quote.status = call.body.goldenStatus)),
  'POST /vorane-audio/app/rhetoric/goldenQuotes/delete': call =>
    named(managedSquare(call).quotes, call).forEach(quote => (quote.status = -1)),
  'POST /vorane-audio/app/rhetoric/goldenQuotes/like': call =>
    named(squareOf(call).quotes, call).forEach(quote =>
      quote.ratings.set(call.user.id, call.body.likeStatus),
    ),
  'POST /vorane-audio/app/rhetoric/goldenQuotes/changeAllStatus': call => {
    const { type, scene, currentStatus, afterStatus } = call.body
    // The computed key decides what `currentStatus` means: the shared status for a manager, the
    // caller's own rating for others. `listed` returns a new array, so changing quotes in the loop
    // can't upset the iteration.
    const quotes = listed(call, { type, scene, [manages(call) ? 'status' : 'rating']: currentStatus })
    for (const quote of quotes) {
      if (manages(call)) quote.status = afterStatus
      else quote.ratings.set(call.user.id, afterStatus)
    }
    return `已处理${quotes.length}条金句`
  },
  'POST /vorane-audio/app/rhetoric/goldenQuotes/addUserDefinedGolden': call => {
    const { goldenContent: content, goldenScene } = call.body
    if (!content) refuse('400', '金句内容不能为空')
    // Status 1 overrides the default 0 of `addQuote`, so a manager's own quote is listed
    // immediately.
    return quoteRecord(
      addQuote(managedSquare(call), {
        content,
        goldenScene,
        goldenType: ownType,
        userId: call.user.id,
        status: 1,
      }),
    )
  },
  'POST /vorane-audio/app/rhetoric/goldenQuotes/getGoldenRewriteCommand': () => ({
    defaultCommandList: Object.entries(commands).map(([code, [codeName]]) => ({ code, codeName })),
  }),
  'POST /vorane-audio/app/rhetoric/goldenQuotes/goldenContentRewrite': async ({ body }) => {
    const [, rewrite] = commands[body.commandCode] ?? refuse('400', '不支持的改写方式')
    await new Promise(resolve => setTimeout(resolve, 600))
    // Missing content becomes an empty string here, so the word "undefined" can't end up in the
    // rewritten text.
    return rewrite(String(body.goldenContent ?? ''))
  },
  'GET /vorane-audio/app/rhetoric/goldenQuotes/getSourceConsultants': call => {
    const { sourceIds } = managedSquare(call)
    return people
      .consultants(call.session.estateId)
      .filter(({ name }) => name.includes((call.query.name ?? '').trim()))
      .map(({ id, name, avatar }) => ({
        consultantId: id,
        name,
        avatarUrl: avatar.url,
        isChoose: Number(sourceIds.includes(id)),
      }))
  },
  'POST /vorane-audio/app/rhetoric/goldenQuotes/saveSourceConfig': call => {
    const square = managedSquare(call)
    const ids: string[] = call.body.consultantIds ?? []
    // At least one id is required, as `extractQuotes` divides by the number of sources when it
    // assigns authors.
    if (!ids.length || ids.length > 5) refuse('400', '请选择1至5位销售')
    square.sourceIds = ids
    // Extraction runs once per square. Deleted quotes stay in the array with status -1 and still
    // count here, so later saves change the sources without adding the quotes again.
    if (square.quotes.some(({ goldenType }) => goldenType !== ownType)) return
    // The quotes exist as soon as `extractQuotes` returns; `readyAt` just makes the analysis
    // status report RUN for the next 5 seconds.
    square.readyAt = Date.now() + generationMs
    extractQuotes(square)
  },
})
