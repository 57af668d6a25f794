/*
 * Answers the business card routes: reading, previewing and editing a card, choosing the files to
 * send, and sharing. Routes that carry a card id go through requireCard, then either project the
 * stored card into an answer or change it in place. Submitted file entries pass through resolve,
 * which fills in their details before they are stored. The share route leaves a token in shares,
 * which the visitor page later looks up. The mini program route finds its card by the id in the
 * launched path instead.
 */
import { randomUUID } from 'node:crypto'
import type { CardFile, CardPreview, SendFileGroup } from '../../../src/pages/selfCard/cardApi'
import { type Call, applyEdit, defineService, refuse } from '#backend/server/service'
import { cardOf, cards, libraryEntry, shares, type StoredCard } from './cardStore'

/**
 * The card is looked up by user and estate; the given id is only compared with it, so the id of
 * another card ends in 404. The path parameter wins over the body.
 */
export function requireCard({ user, session, params, body }: Call) {
  const card = cardOf(user, session.estateId)
  return card.cardId === String(params.cardId ?? body.cardId) ? card : refuse('404', '名片不存在')
}

/**
 * Shared by file rows and project intro items, and raised before use, so the first id handed out
 * is 101.
 */
let lastRowId = 100
/**
 * The position is the bizType: a file with bizType 3 belongs to 'wechat'. Reordering the list
 * would regroup stored files.
 */
const sourceCodes = ['', 'local', 'knowledge-base', 'wechat', 'personal-knowledge-base', 'web-link']

/** A saved entry holds only ids; its name and size come from the file's own service. */
function resolve({ files, origin }: Call, card: StoredCard, entries: CardFile[] = []): CardFile[] {
  // Files already on the card keep their details when they are saved again by id alone.
  const known = [...card.projectMaterialFiles, ...card.cardFiles, ...card.sendFiles.flat()]
  return entries.map(({ businessType: _, ...entry }, index) => {
    const upload = files.find(entry.fileId)
    // An upload comes first, then a file on the card, then the library. The check on entry.fileId
    // stops an entry without an id from matching a stored file that has none either.
    const details = upload
      ? { fileName: upload.name, fileSize: upload.size, previewUrl: files.url(upload.id, origin) }
      : (known.find(file => entry.fileId && file.fileId === entry.fileId) ?? libraryEntry(entry.fileId))
    // Later spreads win, so the new id stays only if neither the details nor the entry bring one.
    // sortNo comes last and restarts at 1.
    return { id: ++lastRowId, ...details, ...entry, sortNo: index + 1 }
  })
}

/**
 * Groups follow the order of sourceCodes, and empty ones are dropped. Files with bizType 3, 1, 3
 * give 'local' with one file, then 'wechat' with two.
 */
const grouped = (files: CardFile[]): SendFileGroup[] =>
  sourceCodes
    .map((sourceCode, bizType) => ({ sourceCode, files: files.filter(file => file.bizType === bizType) }))
    .filter(group => group.files.length)

function publicPart({ visitors: _, sendFiles: __, ...card }: StoredCard) {
  return card
}

function previewOf(card: StoredCard): CardPreview {
  const { displayConfig, ...content } = publicPart(card)
  // A missing config or switch counts as shown; only a stored value such as false hides the part.
  const shows = (key: keyof NonNullable<typeof displayConfig>) => displayConfig?.[key] ?? true
  // One list fills both file fields of the preview, replacing the cardFiles that came with the
  // content.
  const materials = shows('showProjectMaterial') ? card.projectMaterialFiles : []
  return {
    ...content,
    showShareBtn: shows('showShareBtn'),
    showEvaluateBtn: shows('showEvaluateBtn'),
    showAiQa: shows('showAiQa'),
    personalIntroTitle: shows('showPersonalIntro') ? '个人简介' : '',
    personalIntroContext: shows('showPersonalIntro') ? card.personalIntroContext : '',
    projectIntroItems: shows('showProjectIntro') ? card.projectIntroItems : [],
    projectMaterialFiles: materials,
    cardFiles: materials,
  }
}

export default defineService({
  'GET /card/api/cards/mine': ({ user, session }) => ({ cardId: cardOf(user, session.estateId).cardId }),
  'GET /card/api/cards/:cardId': call => publicPart(requireCard(call)),
  'GET /card/api/cards/:cardId/basic': call => {
    const {
      userId,
      name,
      mobile,
      employmentProjectName,
      positionName,
      avatarUrl,
      wechatQrCodeUrl,
      shareImgUrl,
    } = requireCard(call)
    return {
      userId,
      name,
      mobile,
      employmentProjectName,
      positionName,
      avatarUrl,
      wechatQrCodeUrl,
      shareImgUrl,
    }
  },
  'GET /card/api/cards/:cardId/preview': call => previewOf(requireCard(call)),
  'GET /card/api/cards/:cardId/files': call => {
    const { projectMaterialFiles, cardFiles } = requireCard(call)
    return { projectMaterialFiles, cardFiles }
  },
  'POST /card/api/cards/:cardId/avatar': call => {
    // The file is looked up before the card is touched, so an unknown id leaves the old avatar in
    // place.
    const file = call.files.find(call.body.fileId) ?? refuse('400', '头像文件不存在')
    requireCard(call).avatarUrl = call.files.url(file.id, call.origin)
  },
  'POST /card/api/cards': call => {
    const card = requireCard(call)
    const { projectIntroItems, projectMaterialFiles, cardFiles } = call.body
    // cardId follows the body so that an edit cannot change it. Lists the body omits stay
    // undefined instead of becoming empty, and resolve still sees the old files because it runs
    // before the edit is applied.
    applyEdit(card, {
      ...call.body,
      cardId: card.cardId,
      projectIntroItems: projectIntroItems?.map((item: object) => ({ id: ++lastRowId, ...item })),
      projectMaterialFiles: projectMaterialFiles && resolve(call, card, projectMaterialFiles),
      cardFiles: cardFiles && resolve(call, card, cardFiles),
    })
  },

  'GET /card/api/cards/:cardId/send-config': call => {
    const { name, sendFiles } = requireCard(call)
    return { name, estateFileGroups: grouped(sendFiles[0]), aiFileGroups: grouped(sendFiles[1]) }
  },
  'POST /card/api/cards/:cardId/send-files': call => {
    const card = requireCard(call)
    // Type 1 becomes sendFiles[0] and type 2 sendFiles[1]. Both lists are resolved before the
    // assignment, so a file moving between them still finds its details.
    const listOf = (type: number) =>
      resolve(
        call,
        card,
        call.body.files.filter((file: CardFile) => file.businessType === type),
      )
    card.sendFiles = [listOf(1), listOf(2)]
  },
  'POST /card/api/cards/:cardId/share-records': call => {
    const card = requireCard(call)
    const shareToken = randomUUID()
    // After resolve, estateFileGroups is a flat list of files, which the visitor page walks
    // directly.
    shares.set(shareToken, {
      ...call.body,
      cardId: card.cardId,
      estateFileGroups: resolve(call, card, call.body.estateFileGroups),
    })
    return { shareToken }
  },

  /** The simulated phone reports a launched mini program; its import page sends the card one document. */
  'GET /local-backend/mini-program': ({ query }) => {
    // The base address only lets a relative path be parsed.
    const { pathname, searchParams } = new URL(query.path ?? '', 'http://mini')
    const card = pathname.endsWith('/importFileWechat') && cards.get(searchParams.get('cardId') ?? '')
    if (!card) return
    const id = ++lastRowId
    // The library entry supplies defaults that the fields after it override. Row id 101 gives
    // fileId '53101'.
    const file = {
      ...libraryEntry('5121'),
      id,
      fileId: `53${id}`,
      bizType: 3,
      fileName: '本周房源价格表.pdf',
      source: '微信聊天文件',
    }
    const isForAi = searchParams.get('appFileType') === '2'
    // The same file object goes into both the card's list and the matching send list;
    // Number(isForAi) turns false and true into index 0 and 1.
    card[isForAi ? 'cardFiles' : 'projectMaterialFiles'].push(file)
    card.sendFiles[Number(isForAi)].push(file)
  },
})
